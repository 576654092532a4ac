import { plannedStore } from "../store-model"

export const ProductSelectionStoreModel = plannedStore(
  "ProductSelectionStore",
  "updateSelectedProducts",
  "getAndSaveItemStatusTypes",
)
