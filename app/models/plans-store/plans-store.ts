import { plannedStore } from "../store-model"

export const PlansModel = plannedStore("Plans")
