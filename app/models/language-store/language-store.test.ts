import { waitFor } from "@testing-library/react-native"
import { storage } from "../../platform/storage"
import { LanguageStoreModel } from "./language-store"

test.each([
  { stored: "ar", locale: "ar" },
  { stored: null, locale: "en" },
  { stored: new Error("The storage can't be read"), locale: "en" },
])("the language is $locale when $stored is stored", async ({ stored, locale }) => {
  jest
    .spyOn(storage, "read")
    .mockImplementation(() => (stored instanceof Error ? Promise.reject(stored) : Promise.resolve(stored)))
  const store = LanguageStoreModel.create()
  await waitFor(() => expect(store.locale).toBe(locale))
})
