import {
  ActivityIndicator,
  Pressable,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  type ViewStyle,
} from "react-native"
import type { TxKey } from "../../i18n"
import { color, typography } from "../../theme"
import { Text } from "../text"

type ButtonProps = {
  tx?: TxKey
  text?: string
  onPress: () => unknown
  /** A filled one calls loudest; a plain one is a text that can be pressed. */
  kind?: "filled" | "outlined" | "plain"
  /** The fill or, where there is none, the text and its edge. */
  color?: string
  disabled?: boolean
  /** What it started goes on. */
  isBusy?: boolean
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** A button with a text. */
export const Button = ({
  tx,
  text,
  onPress,
  kind = "filled",
  color: wished = color.darkPurple,
  disabled,
  isBusy,
  style,
  textStyle,
}: ButtonProps) => {
  const tint = disabled ? color.silverChalice : wished
  const ink = kind === "filled" ? color.primaryWhite : tint
  return (
    <Pressable
      role="button"
      disabled={disabled || isBusy}
      aria-busy={isBusy}
      onPress={() => void onPress()}
      style={({ pressed }) => [
        styles.button,
        kind !== "plain" && { borderColor: tint },
        kind === "filled" && { backgroundColor: tint },
        pressed && styles.pressed,
        style,
      ]}
    >
      {/* The text keeps its room, so that the button stays as wide. */}
      <Text tx={tx} text={text} style={[styles.text, { color: ink }, textStyle, isBusy && styles.hidden]} />
      {isBusy && <ActivityIndicator color={ink} style={StyleSheet.absoluteFill} />}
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
  text: { fontFamily: typography.bold, fontSize: 16, textAlign: "center" },
  hidden: { opacity: 0 },
})
