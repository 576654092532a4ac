import { plannedStore } from "../store-model"

export const PhotoDetailsStoreModel = plannedStore("PhotoDetailsStore")
