import { plannedStore } from "../store-model"

export const AdminRepsStoreModel = plannedStore("AdminRepsStore")
