import { plannedStore } from "../store-model"

export const SalesTransferModel = plannedStore("SalesTransfer")
