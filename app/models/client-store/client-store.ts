import { plannedStore } from "../store-model"

export const ClientStoreModel = plannedStore("ClientStore")
