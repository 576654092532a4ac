import { plannedStore } from "../store-model"

export const FormStoreModel = plannedStore("FormStore", "refreshForms", "updateSelectedFormData")
