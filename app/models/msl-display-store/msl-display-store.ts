import { plannedStore } from "../store-model"

export const MslDisplayModel = plannedStore("MslDisplay")
