import { plannedStore } from "../store-model"

export const SalesOrderModel = plannedStore("SalesOrder")
