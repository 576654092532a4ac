import { plannedStore } from "../store-model"

export const CalendarStoreModel = plannedStore("CalendarStore")
