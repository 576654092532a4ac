import { plannedStore } from "../store-model"

export const MediaModel = plannedStore("Media")
