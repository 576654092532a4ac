import { types } from "mobx-state-tree"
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
)
  .props({
    isSyncing: false,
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
  }))
