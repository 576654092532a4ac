import type { permissionsSchema } from "./schemas/account"

/**
 * The application's names for the representative's permissions, each with its field in the stored
 * `Permissions` record, which is also the back office's key. Two names differ from their field in spelling.
 */
export const permissionFlags = {
  repCanAddCalendar: "rep_can_add_calendar",
  repCanAddClient: "rep_can_add_client",
  repCanEditCalendar: "rep_can_edit_calendar",
  repCanEditClient: "rep_can_edit_client",
  repCanSkipPhotoTag: "rep_can_skip_photo_tag",
  repCanOverrideBonus: "rep_can_override_bonus",
  repCanEditProductPrice: "rep_can_edit_product_price",
  repCanEditTotalShelfShare: "rep_can_edit_total_shelf_share",
  repCanCreateTransfer: "rep_can_create_transfer",
  repCanReadStock: "rep_can_read_stock",
  repCanMakeCall: "rep_can_make_call",
  repCanAccessSharedHistory: "rep_can_access_shared_history",
  repCanCreateSalesOrder: "rep_can_create_sales_order",
  repCanCreateInvoice: "rep_can_create_invoice",
  repCanCreateTransferLoad: "rep_can_create_transfer_load",
  repCanCreateTransferUnload: "rep_can_create_transfer_unload",
  repCanCreateReturnInvoice: "rep_can_create_return_invoice",
  repCanSellZeroProductPrice: "rep_can_sell_zero_product_price",
  repCanCreateSalesOrderOutOfVisit: "rep_can_create_sales_order_out_of_visit",
  repCanCreateInvoicesOutOfVisit: "rep_can_create_invoice_out_of_visit",
  repCanCreateReturnOutOfVisit: "rep_can_create_return_out_of_visit",
  repCanSkipReturnReason: "rep_can_skip_return_reason",
  repCanCreateFreePayments: "rep_can_create_free_payments",
  repCanPartiallyPayInvoice: "rep_can_partially_pay_invoice",
  repCanCreateCashInvoice: "rep_can_create_cash_invoice",
  repCanSellAboveProductPrice: "rep_can_sell_above_product_price",
  repCanSellBelowProductPrice: "rep_can_sell_below_product_price",
  autoCloseVisitWhenOutOfGeofence: "auto_close_visit_when_out_of_geo_fence",
  endVisitWhenLowAccuracy: "end_visit_when_low_accuracy",
  repCanCreateWorkorder: "rep_can_create_workorder",
  repCanCreateAsset: "rep_can_create_asset",
  repCanSkipItemStatusFeedback: "rep_can_skip_item_status_feedback",
  repCanSkipItemStatusNote: "rep_can_skip_item_status_note",
  repCanSkipItemStatusType: "rep_can_skip_item_status_type",
  repCanEndVisitWithoutSubmittingItemStatus: "rep_can_end_visit_without_submitting_item_status",
  repCanSubmitMultipleItemStatusProducts: "rep_can_submit_multiple_item_status_products",
  repCanSkipCartCalculationUntilCheckout: "rep_can_skip_cart_calculation_until_checkout",
  repCanStartDayWithoutGpsSignal: "rep_can_start_day_without_gps_signal",
  repCanSkipPromotions: "rep_can_skip_promotions",
} as const satisfies Record<string, keyof typeof permissionsSchema.fields>

export type PermissionFlag = keyof typeof permissionFlags
