import { plannedStore } from "../store-model"

export const ShelfShareModel = plannedStore("ShelfShare")
