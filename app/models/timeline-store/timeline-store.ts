import { plannedStore } from "../store-model"

export const TimelineStoreModel = plannedStore("TimelineStore")
