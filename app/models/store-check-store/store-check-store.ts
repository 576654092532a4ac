import { plannedStore } from "../store-model"

export const StoreCheckStoreModel = plannedStore("StoreCheckStore", "getAndSaveMsl")
