import { plannedStore } from "../store-model"

export const ProductsStoreModel = plannedStore("ProductsStore", "getAndSaveProducts")
