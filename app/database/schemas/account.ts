import type { Schema } from "../engine/types"

/** The modules of a company for which the back office sends none. */
export const defaultModules = [
  "Store Check",
  "Media",
  "Sales",
  "Pre Sales",
  "Schedule",
  "Forms",
  "Basic",
] as const

/**
 * The signed-in representative: one record, under "LOCALE_USER".
 *
 * The fields ending in "_last_updated", and `reminders_last_update`, are the marks of the delta pulls: the time of the
 * last pull in milliseconds, as text. "0" asks the back office for everything.
 */
export const userSchema = {
  key: "_id",
  fields: {
    _id: "string?",
    user_id: "string?",
    name: "string?",
    user_permissions: "Permissions",
    access_token: "string?",
    exp: { type: "int?", default: 0 },
    modules: { type: "string[]", default: defaultModules },
    refresh_token: "string?",
    realm_token: "string?", // opens the device-synced database
    namespace: "string?",
    logged_out_by: { type: "string?", default: "NONE" }, // "NONE" or "LOGGED_OUT_BY_SYSTEM"
    user_name: "string?", // as entered at the sign-in
    current_username: "string?", // the back office may have changed it since
    clients_last_updated: "string?",
    deleted_clients_last_updated: "string?",
    products_last_updated: { type: "string?", default: "0" },
    sales_last_updated: { type: "string?", default: "0" },
    tags_last_updated: { type: "string?", default: "0" },
    specialities_last_updated: { type: "string?", default: "0" },
    mslProducts_last_updated: { type: "string?", default: "0" },
    inventories_last_updated: { type: "string?", default: "0" },
    pricelists_last_updated: { type: "string?", default: "0" },
    pricelistItems_last_updated: { type: "string?", default: "0" },
    taxes_last_updated: { type: "string?", default: "0" },
    measureunits_last_updated: { type: "string?", default: "0" },
    categories_last_updated: { type: "string?", default: "0" },
    warehouses_last_updated: { type: "string?", default: "0" },
    workorders_last_updated: { type: "string?", default: "0" },
    workRequests_last_updated: { type: "string?", default: "0" },
    comments_last_updated: { type: "string?", default: "0" },
    assets_last_updated: { type: "string?", default: "0" },
    reminders_last_update: { type: "string?", default: "0" },
    profile_pic: "string?",
    job_option: { type: "int?", default: 0 }, // jobs of a visit: 0 none, 1 of the representative, 2 of the client
    job_category: "JobCategory[]",
    notifications_push_token: "string?",
    notifications_id: "string?",
    location_monitoring: { type: "bool?", default: true },
    msl_sales: "string[]",
    identifier: { type: "int?", default: 0 },
    assigned_warehouse: { type: "string?", default: "" },
    force_online_connectivity: { type: "bool", default: false },
    assigned_plan: { type: "string?", default: "" },
    assignedMainWarehouse: { type: "string?", default: "" },
    teams: "string[]",
    selected_product_lines: "string[]",
    lines: "ProductLine[]",
    settings: "UserSettings",
    customFields: { type: "string?", default: "" }, // JSON text
  },
} as const satisfies Schema

/**
 * The representative's permissions. A new flag's default must not take away what companies allowed before.
 */
export const permissionsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    rep_can_add_client: { type: "bool?", default: false },
    rep_can_edit_client: { type: "bool?", default: false },
    rep_can_add_calendar: { type: "bool?", default: false },
    rep_can_edit_calendar: { type: "bool?", default: false },
    rep_can_skip_photo_tag: { type: "bool?", default: false },
    rep_can_override_bonus: { type: "bool?", default: false },
    rep_can_edit_product_price: { type: "bool?", default: false },
    rep_can_edit_total_shelf_share: { type: "bool?", default: false },
    rep_can_create_transfer: { type: "bool?", default: false },
    rep_can_read_stock: { type: "bool?", default: false },
    rep_can_make_call: { type: "bool?", default: false },
    rep_can_access_shared_history: { type: "bool?", default: false },
    rep_can_create_sales_order: { type: "bool?", default: true },
    rep_can_create_invoice: { type: "bool?", default: true },
    rep_can_create_transfer_load: { type: "bool?", default: true },
    rep_can_create_transfer_unload: { type: "bool?", default: true },
    rep_can_create_return_invoice: { type: "bool?", default: true },
    rep_can_sell_zero_product_price: { type: "bool?", default: true },
    rep_can_create_sales_order_out_of_visit: { type: "bool?", default: false },
    rep_can_create_invoice_out_of_visit: { type: "bool?", default: false },
    rep_can_create_return_out_of_visit: { type: "bool?", default: false },
    rep_can_create_cash_invoice: { type: "bool?", default: false },
    rep_can_sell_above_product_price: { type: "bool?", default: true },
    rep_can_sell_below_product_price: { type: "bool?", default: true },
    rep_can_skip_return_reason: { type: "bool?", default: false },
    rep_can_create_free_payments: { type: "bool?", default: false },
    rep_can_partially_pay_invoice: { type: "bool?", default: false },
    auto_close_visit_when_out_of_geo_fence: { type: "bool?", default: false },
    end_visit_when_low_accuracy: { type: "bool?", default: false },
    rep_can_create_workorder: { type: "bool?", default: false },
    rep_can_create_asset: { type: "bool?", default: false },
    rep_can_skip_promotions: { type: "bool?", default: false },
    rep_can_skip_item_status_feedback: { type: "bool?", default: true },
    rep_can_skip_item_status_note: { type: "bool?", default: true },
    rep_can_skip_item_status_type: { type: "bool?", default: true },
    rep_can_end_visit_without_submitting_item_status: { type: "bool?", default: true },
    rep_can_submit_multiple_item_status_products: { type: "bool?", default: true },
    rep_can_skip_cart_calculation_until_checkout: { type: "bool?", default: false },
    rep_can_start_day_without_gps_signal: { type: "bool?", default: true },
  },
} as const satisfies Schema

export const userSettingsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    allowable_accuracy: { type: "double?", default: 0 }, // metres
    location_permission: { type: "string?", default: "" }, // "always_allow" or "while_using"
  },
} as const satisfies Schema

/** The company's settings: one record, under "SETTING_APP". */
export const settingsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    geofencing: "GeofencingSettings",
    live_location: "LiveLocationSettings",
    salesSettings: "SalesSettings",
    visit: "VisitSettings",
  },
} as const satisfies Schema

export const liveLocationSettingsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    is_liveLocation_enabled: "bool",
    from: "string",
    to: "string",
  },
} as const satisfies Schema

/** "goefencing" is how the back office spells it. */
export const geofencingSettingsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    is_goefencing_enabled_in_start_visit: "bool",
    is_goefencing_enabled_in_end_visit: "bool",
    radius: "int", // metres
    isGeofencingEnabled: "bool",
  },
} as const satisfies Schema

export const salesSettingsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    currency: "string?",
    logo: "string?", // base64
    isPromotion: { type: "bool", default: false },
    hide_line_item_tax: { type: "bool", default: false },
    name_on_invoice: "string?",
    line_total_key: "string?",
    tax_number: "string?",
    invoice_footer: "string?",
    createdAt: "string?",
    updatedAt: "string?",
    show_total_in_words: { type: "bool", default: false },
  },
} as const satisfies Schema

export const visitSettingsSchema = {
  key: "_id",
  fields: {
    _id: "string",
    manual_product_line_selection: { type: "bool", default: false },
  },
} as const satisfies Schema

/** The role of the signed-in account, which decides whether its record is in `User` or in `Admin`. */
export const preferencesSchema = {
  key: "_id",
  fields: {
    _id: "string",
    userRole: "string", // "user" or "admin"
  },
} as const satisfies Schema
