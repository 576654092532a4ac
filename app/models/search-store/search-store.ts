import { plannedStore } from "../store-model"

export const SearchModel = plannedStore("Search", "refreshClientList")
