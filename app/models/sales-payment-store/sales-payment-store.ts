import { plannedStore } from "../store-model"

export const SalesPaymentModel = plannedStore("SalesPayment", "getClientBalanceCounters")
