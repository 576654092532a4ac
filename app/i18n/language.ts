import { locale } from "../platform/locale"
import { restartApp } from "../platform/restart"
import { storage } from "../platform/storage"

const languages = ["en", "ar"] as const
export type Language = (typeof languages)[number]

export const LANGUANGE_STORAGE_KEY = "localLang"
/** The language for whose direction the application last started anew. */
const DIRECTION_STORAGE_KEY = "directionOf"

const deviceLanguage = locale.bestLanguage(languages) ?? "en"
let language: Language = deviceLanguage

/** Every request tells it too: what the back office answers is shown as it comes. */
export const currentLanguage = () => language

/** Settled once the person's own choice, if there is one, has replaced the device's language. */
export const languageChosen = storage
  .read(LANGUANGE_STORAGE_KEY)
  .then((stored) => {
    language = languages.find((known) => known === stored) ?? deviceLanguage
    locale.forceRTL(language === "ar")
  })
  // A choice that can't be read still holds. The layout stays as it was, so that the next start finds it right.
  .catch(() => {})

/** Texts change at once, the direction of the layout with the next start. */
export const setLocaleLang = async (chosen: Language) => {
  try {
    language = chosen
    await storage.write(LANGUANGE_STORAGE_KEY, chosen)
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

/**
 * A phone lays out its first start from left to right, whatever its language is. Another start puts that right; only
 * one, or a phone that doesn't follow would start for ever.
 */
export const directionSettled = async () => {
  await languageChosen
  if ((language === "ar") === isRTL() || (await storage.read(DIRECTION_STORAGE_KEY)) === language) return
  await storage.write(DIRECTION_STORAGE_KEY, language)
  await restartApp()
  // There is nothing to show until then. Should the new start not come, the application opens as it is.
  await new Promise((resolve) => setTimeout(resolve, 5000))
}

export const getLocalLang = async (): Promise<Language> => (isRTL() ? "ar" : "en")
