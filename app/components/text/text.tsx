import { isValidElement, type ReactNode, type Ref } from "react"
import {
  Platform,
  Text as PlatformText,
  type TextProps as PlatformTextProps,
  StyleSheet,
  type TextStyle,
} from "react-native"
import { type TxKey, translate } from "../../i18n"
import { typography } from "../../theme"
import { aligned } from "./direction"
import { presets, type TextPreset } from "./presets"

export type TextProps = PlatformTextProps & {
  ref?: Ref<PlatformText>
  preset?: TextPreset
  /** The key of the text to show. */
  tx?: TxKey
  /** Shown when `tx` gives nothing. */
  text?: string
  /** The longest text shown uncut. */
  maxLength?: number
}

/** React fails on an object in place of a text, and the whole screen with it. */
const isShowable = (content: ReactNode) =>
  typeof content !== "object" || Array.isArray(content) || isValidElement(content)

/**
 * With `numberOfLines`, a browser cuts off what is right below the lines, such as the dots of an Arabic ي.
 * And without `minWidth`, a long name wouldn't shrink, but run under the buttons of its row.
 */
const withDots =
  Platform.OS === "web" && ({ overflow: "clip", overflowClipMargin: "0.14em", minWidth: 0 } as object)

/** Every text of the application. */
export const Text = ({ preset = "default", tx, text, children, style, maxLength, ...rest }: TextProps) => {
  const content = (tx && translate(tx)) || text || children
  const isTooLong = maxLength && typeof content === "string" && content.length > maxLength
  return (
    <PlatformText
      allowFontScaling={false}
      {...rest}
      style={textStyle([presets[preset] ?? presets.default, !!rest.numberOfLines && withDots, style])}
    >
      {isTooLong ? `${content.slice(0, maxLength)}...` : isShowable(content) && content}
    </PlatformText>
  )
}

const boldWeights: TextStyle["fontWeight"][] = ["bold", "600", "700", "800", "900", 600, 700, 800, 900]

const textStyle = (styles: PlatformTextProps["style"]) => {
  const style = aligned(StyleSheet.flatten(styles))
  // Bold has a font file of its own. Without it, the system would only thicken the regular letters.
  return style.fontFamily === typography.primary && boldWeights.includes(style.fontWeight)
    ? { ...style, fontFamily: typography.bold, fontWeight: "normal" as const }
    : style
}
