import {
  ActivityIndicator,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from "react-native"
import { isRTL, type TxKey } from "../../i18n"
import { color, typography } from "../../theme"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"

type ButtonProps = {
  tx?: TxKey
  text?: string
  /** An icon before the text. It is mirrored in Arabic. */
  icon?: string
  onPress: () => unknown
  /** A plain button is only its text, without a fill or a border. */
  kind?: "filled" | "outlined" | "plain"
  /** The colour of the fill or, without a fill, of the text and the border. */
  color?: string
  /** When left out, the button is disabled while it is busy. */
  disabled?: boolean
  /** Whether the work that a press has started still goes on. */
  isBusy?: boolean
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** The text colour for a fill: light or dark, whichever is easier to read in sunlight. */
export const inkOn = (fill: string) => {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => Number.parseInt(fill.slice(at, at + 2), 16))
  return red * 0.299 + green * 0.587 + blue * 0.114 > 115 ? color.dark : color.light
}

export const Button = ({
  tx,
  text,
  icon,
  onPress,
  kind = "filled",
  color: wished = kind === "filled" ? color.primaryButton : color.text,
  disabled,
  isBusy,
  style,
  textStyle,
}: ButtonProps) => {
  const isOff = disabled && !isBusy
  const tint = isOff ? color.silverChalice : wished
  const ink = kind !== "filled" ? tint : isOff ? color.light : inkOn(tint)
  return (
    <Pressable
      role="button"
      disabled={disabled ?? isBusy}
      aria-busy={isBusy}
      onPress={() => onPress()}
      style={({ pressed }) => [
        styles.button,
        kind !== "plain" && { borderColor: tint },
        kind === "filled" && { backgroundColor: tint },
        pressed && styles.pressed,
        style,
      ]}
    >
      {/* Hidden, not removed, so that a busy button keeps its width. */}
      <View style={[styles.content, isBusy && styles.hidden]}>
        {icon && <Icon name={icon} size={20} color={ink} style={isRTL() && styles.mirrored} />}
        <Text tx={tx} text={text} style={[styles.text, { color: ink }, textStyle]} />
      </View>
      {isBusy && (
        <ActivityIndicator color={kind === "filled" ? color.light : tint} style={StyleSheet.absoluteFill} />
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    alignItems: "center",
    justifyContent: "center",
    minHeight: 48,
    paddingHorizontal: 12,
    borderRadius: 8,
    borderWidth: 1,
    borderColor: "transparent",
  },
  pressed: { opacity: 0.7 },
  content: { flexDirection: "row", alignItems: "center", gap: 8 },
  text: { flexShrink: 1, fontFamily: typography.bold, fontSize: 16, textAlign: "center" },
  hidden: { opacity: 0 },
  mirrored: { transform: [{ scaleX: -1 }] },
})
