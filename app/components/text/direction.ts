import { Platform, type TextStyle } from "react-native"
import { isRTL } from "../../i18n"

/** The writing direction, as a property: a browser needs it, a phone ignores it. */
export const direction = () => ({ dir: isRTL() ? "rtl" : "ltr" }) as object

const opposite = { left: "right", right: "left" } as const

/**
 * A text starts at the start of its line, whatever it is written in. On a phone "left" says so in either
 * direction; in a browser left is left.
 */
export const aligned = (style: TextStyle): TextStyle => {
  const { textAlign = "left" } = style
  const isMirrored = Platform.OS === "web" && isRTL() && (textAlign === "left" || textAlign === "right")
  return { ...style, textAlign: isMirrored ? opposite[textAlign] : textAlign }
}
