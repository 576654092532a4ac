import { plannedStore } from "../store-model"

export const ReportsModel = plannedStore("Reports")
