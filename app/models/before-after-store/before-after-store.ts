import { plannedStore } from "../store-model"

export const BeforeAfterStoreModel = plannedStore("BeforeAfterStore")
