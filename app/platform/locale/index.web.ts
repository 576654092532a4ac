import { I18nManager } from "react-native"
import { bestLanguage } from "./best-language"
import { writeDirection } from "./direction.web"
import type { Locale } from "./types"

export const locale: Locale = {
  // Set by the boot file before anything else runs.
  isRTL: I18nManager.getConstants().isRTL,
  bestLanguage,
  forceRTL: writeDirection,
}
