import { Platform, type TextStyle } from "react-native"
import { isRTL } from "../../i18n"

/** The writing direction, as a property: a browser needs it, a phone ignores it. */
export const direction = () => ({ dir: isRTL() ? "rtl" : "ltr" }) as object

const opposite = { left: "right", right: "left" } as const

/**
 * Aligns a text to the start of its line, whatever its language. On a phone, "left" means the start in either
 * direction; in a browser, left and right have to be swapped for Arabic.
 */
export const aligned = (style: TextStyle): TextStyle => {
  const { textAlign = "left" } = style
  const isMirrored = Platform.OS === "web" && isRTL() && (textAlign === "left" || textAlign === "right")
  return { ...style, textAlign: isMirrored ? opposite[textAlign] : textAlign }
}
