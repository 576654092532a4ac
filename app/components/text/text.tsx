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

/** An object that came where a text belongs must not take the whole screen. */
const isShowable = (content: ReactNode) =>
  typeof content !== "object" || Array.isArray(content) || isValidElement(content)

/**
 * A browser cuts a text that has a number of lines right below them, and with it the dots of an Arabic ي. A clipped text makes
 * way for what stands beside it only if it is told to: a long name would run under the buttons of its row.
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
  // Each weight has its own font file: left to itself, the system would smear the regular one.
  return style.fontFamily === typography.primary && boldWeights.includes(style.fontWeight)
    ? { ...style, fontFamily: typography.bold, fontWeight: "normal" as const }
    : style
}
