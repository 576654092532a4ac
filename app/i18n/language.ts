import { locale } from "../platform/locale"
import { restartApp } from "../platform/restart"
import { storage } from "../platform/storage"

const languages = ["en", "ar"] as const
export type Language = (typeof languages)[number]

export const LANGUANGE_STORAGE_KEY = "localLang"

const deviceLanguage = locale.bestLanguage(languages) ?? "en"
let language: Language = deviceLanguage

export const currentLanguage = () => language

let chosenLanguage: Language | undefined
/** The person's own choice, once there is one. Every request tells it, so it comes from memory. */
export const getChosenLanguage = () => chosenLanguage

/** Settled once the person's own choice, if there is one, has replaced the device's language. */
export const languageChosen = storage
  .read(LANGUANGE_STORAGE_KEY)
  .catch(() => null)
  .then((stored) => {
    chosenLanguage = languages.find((known) => known === stored)
    language = chosenLanguage ?? deviceLanguage
    locale.forceRTL(language === "ar")
  })

/** Texts change at once, the direction of the layout with the next start. */
export const setLocaleLang = async (chosen: Language) => {
  try {
    language = chosen
    await storage.write(LANGUANGE_STORAGE_KEY, chosen)
    chosenLanguage = chosen
    locale.forceRTL(chosen === "ar")
    return true
  } catch {
    language = "en"
    return false
  }
}

/** Brings the whole application up again in the other language. False: it could not be stored, so nothing restarts. */
export const changeApplicationLanguaguage = async ({ newLanguage }: { newLanguage: Language }) => {
  const changed = await setLocaleLang(newLanguage)
  if (changed) await restartApp()
  return changed
}

export const isRTL = () => locale.isRTL

export const getLocalLang = async (): Promise<Language> => (isRTL() ? "ar" : "en")
