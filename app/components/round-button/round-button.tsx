import { type StyleProp, StyleSheet, type ViewStyle } from "react-native"
import { color, shadows } from "../../theme"
import { Icon, type IconType } from "../icon"
import { Pressable } from "../pressable"

type RoundButtonProps = {
  icon: string
  type?: IconType
  /** The size of the icon. The circle grows with it. */
  size?: number
  /** What a screen reader calls it. */
  label: string
  /** Dark on light, as over a map. */
  isLight?: boolean
  /** For a button that switches something: whether that is on. */
  isOn?: boolean
  disabled?: boolean
  onPress: () => unknown
  style?: StyleProp<ViewStyle>
}

/** A round button that is visible over any picture. */
export const RoundButton = ({
  icon,
  type,
  size = 24,
  label,
  isLight,
  isOn,
  disabled,
  onPress,
  style,
}: RoundButtonProps) => (
  <Pressable
    role={isOn === undefined ? "button" : "switch"}
    aria-label={label}
    aria-checked={isOn}
    disabled={disabled}
    hitSlop={7}
    onPress={() => onPress()}
    style={({ pressed }) => [
      styles.circle,
      isLight && styles.light,
      (pressed || disabled) && styles.pressed,
      style,
    ]}
  >
    <Icon name={icon} type={type} size={size} color={isLight ? color.dark : color.light} />
  </Pressable>
)

const styles = StyleSheet.create({
  circle: {
    minWidth: 40,
    minHeight: 40,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 40,
    backgroundColor: "rgba(60, 60, 60, 0.6)",
  },
  light: {
    minWidth: 48,
    minHeight: 48,
    backgroundColor: color.light,
    boxShadow: shadows.floating,
  },
  pressed: { opacity: 0.5 },
})
