import { LANGUANGE_STORAGE_KEY } from "../../i18n/language"
import { storage } from "../../platform/storage"
import { storeModel } from "../store-model"

/** The language that was chosen on this phone, as it stood when the application started. */
export const LanguageStoreModel = storeModel("LanguageStore")
  .props({ locale: "" })
  .actions((self) => ({
    setLocale(locale: string) {
      self.locale = locale
    },
  }))
  .actions((self) => ({
    async afterCreate() {
      self.setLocale((await storage.read(LANGUANGE_STORAGE_KEY).catch(() => null)) || "en")
    },
  }))
