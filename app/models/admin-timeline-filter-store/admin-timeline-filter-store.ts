import { plannedStore } from "../store-model"

export const AdminTimelineFilterStoreModel = plannedStore("AdminTimelineFilterStore")
