import { locale } from "../platform/locale"
import { restartApp } from "../platform/restart"
import { storage } from "../platform/storage"

const languages = ["en", "ar"] as const
export type Language = (typeof languages)[number]

export const LANGUANGE_STORAGE_KEY = "localLang"
/** The language for whose text direction the application was last restarted. */
const DIRECTION_STORAGE_KEY = "directionOf"

const deviceLanguage = locale.bestLanguage(languages) ?? "en"
let language: Language = deviceLanguage

/** Also sent with every request, since messages of the back office are shown unchanged. */
export const currentLanguage = () => language

/** Resolves when the stored choice of the user, if there is one, has replaced the device's language. */
export const languageChosen = storage
  .read(LANGUANGE_STORAGE_KEY)
  .then((stored) => {
    language = languages.find((known) => known === stored) ?? deviceLanguage
    locale.forceRTL(language === "ar")
  })
  // If the choice can't be read now, keep the layout's direction: the next start may read it again.
  .catch(() => {})

/** The texts change at once, the direction of the layout with the next start. */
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

/** Restarts the application in the other language. False, without a restart, when it couldn't be stored. */
export const changeApplicationLanguaguage = async ({ newLanguage }: { newLanguage: Language }) => {
  const changed = await setLocaleLang(newLanguage)
  if (changed) await restartApp()
  return changed
}

export const isRTL = () => locale.isRTL

/**
 * On its first start, a phone lays out from left to right, whatever its language. One restart corrects that;
 * more than one could repeat for ever on a phone that ignores the direction.
 */
export const directionSettled = async () => {
  await languageChosen
  if ((language === "ar") === isRTL() || (await storage.read(DIRECTION_STORAGE_KEY)) === language) return
  await storage.write(DIRECTION_STORAGE_KEY, language)
  await restartApp()
  // Show nothing until the restart. If it doesn't come, the application opens as it is.
  await new Promise((resolve) => setTimeout(resolve, 5000))
}

export const getLocalLang = async (): Promise<Language> => (isRTL() ? "ar" : "en")
