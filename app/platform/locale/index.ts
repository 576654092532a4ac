import { I18nManager } from "react-native"
import { bestLanguage } from "./best-language"
import type { Locale } from "./types"

export const locale: Locale = {
  isRTL: I18nManager.isRTL,
  bestLanguage,
  forceRTL: (isRTL) => {
    I18nManager.allowRTL(isRTL)
    I18nManager.forceRTL(isRTL)
  },
}
