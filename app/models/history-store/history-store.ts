import { plannedStore } from "../store-model"

export const HistoryStoreModel = plannedStore("HistoryStore")
