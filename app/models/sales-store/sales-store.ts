import { types } from "mobx-state-tree"
import { SalesHelper } from "../../helpers/sales-helper"
import { plannedStore } from "../store-model"

export const SalesModel = plannedStore(
  "SalesStore",
  // With `true` all sales data are fetched anew. Each kind stays on the phone until its new records are there: a full
  // sync that breaks off must not leave a van without products.
  "syncSteps",
  "getAndUpdateAllMslSalesProducts",
  "getAndUpdateAllSalesMeasureUnit",
  "getAndUpdateAllSalesTaxes",
  "getAndUpdateAllPricesList",
  "getAndUpdateAllPricesListItems",
  "getAndUpdateAllVurodEziInventory",
  "getAndUpdateAllMainWareHouses",
  "resetBasket",
  "setupBasket",
  "getProductsByKey",
  "getProductVariants",
  "syncSales",
  "updateBasketStructure",
  "updateStructureKey",
)
  .props({
    isSyncing: false,
    loadingSubmitInvoice: false,
    isPromotion: false,
    selectedProductId: types.maybeNull(types.string),
  })
  .volatile(() => ({ invoice: { type: "proforma" } }))
  .actions((self) => ({
    setIsSyncing(isSyncing: boolean) {
      self.isSyncing = isSyncing
    },
    updateIsPromotion(isPromotion: boolean) {
      // Only these two baskets know promotions.
      if (["invoice", "return"].includes(self.invoice.type)) self.isPromotion = isPromotion
    },
    setLoadingSubmitInvoice(isLoading: boolean) {
      self.loadingSubmitInvoice = isLoading
    },
  }))
  .actions((self) => ({
    /** Whether the selected client still has goods in an invoice that nobody has submitted. */
    async canSubmitInvoiceBeforeEndVisit(): Promise<boolean> {
      const { mapStore, settingsStore } = self.rootStore
      const clientId = mapStore.selectedClient?.client_id ?? ""
      self.setLoadingSubmitInvoice(true)
      try {
        const { type, items, return_items } = settingsStore.salesSetting.isPromotion
          ? // Without an answer there is no cart, and the visit can end without network.
            ((await self.environment.api.getPromotionBasket(clientId, "invoice").catch(() => null)) ?? {})
          : await SalesHelper.getStoredBasket(clientId, "invoiceinv")
        return type === "invoice" && !!(items?.length || return_items?.length)
      } finally {
        self.setLoadingSubmitInvoice(false)
      }
    },
  }))
