import { types } from "mobx-state-tree"
import { plannedStore } from "../store-model"

export const SalesModel = plannedStore(
  "SalesStore",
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
