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
  /** The fill; of an outlined button, its edge and its text. */
  color?: string
  /** Steps back behind the button beside it. */
  isOutlined?: boolean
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
  color: fill = color.darkPurple,
  isOutlined,
  disabled,
  isBusy,
  style,
  textStyle,
}: ButtonProps) => {
  const tint = disabled ? color.silverChalice : fill
  const ink = isOutlined ? tint : color.primaryWhite
  return (
    <Pressable
      role="button"
      disabled={disabled || isBusy}
      aria-busy={isBusy}
      onPress={() => void onPress()}
      style={({ pressed }) => [
        styles.button,
        { borderColor: tint, backgroundColor: isOutlined ? color.light : tint },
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
    paddingHorizontal: 16,
    borderRadius: 8,
    borderWidth: 1,
  },
  pressed: { opacity: 0.7 },
  text: { fontFamily: typography.bold, fontSize: 16, textAlign: "center" },
  hidden: { opacity: 0 },
})
