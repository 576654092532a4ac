import { plannedStore } from "../store-model"

export const AdminStoreModel = plannedStore("AdminStore")
