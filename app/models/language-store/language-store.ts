import { storeModel } from "../store-model"

export const LanguageStoreModel = storeModel("LanguageStore").props({ locale: "en" })
