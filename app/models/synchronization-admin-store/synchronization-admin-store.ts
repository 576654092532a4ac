import { plannedStore } from "../store-model"

export const synchronizationAdminStoreModel = plannedStore("synchronizationAdminStore")
