import { plannedStore } from "../store-model"

export const SalesTransferUnloadModel = plannedStore("SalesTransferUnload")
