import { type StyleProp, StyleSheet, type ViewStyle } from "react-native"
import { color } from "../../theme"
import { Icon, type IconType, iconLabel } from "../icon"
import { Pressable } from "../pressable"

type IconButtonProps = {
  icon: string
  type?: IconType
  size?: number
  color?: string
  /** What a screen reader calls it. */
  label?: string
  disabled?: boolean
  onPress: () => unknown
  style?: StyleProp<ViewStyle>
}

/** An icon that can be pressed, with a target large enough for a thumb. */
export const IconButton = ({
  icon,
  type,
  size,
  color: tint = color.dark,
  label = iconLabel(icon),
  disabled,
  onPress,
  style,
}: IconButtonProps) => (
  <Pressable
    role="button"
    aria-label={label}
    disabled={disabled}
    onPress={() => onPress()}
    style={({ pressed }) => [styles.target, pressed && styles.pressed, style]}
  >
    <Icon type={type} name={icon} size={size} color={disabled ? color.disabled : tint} />
  </Pressable>
)

const styles = StyleSheet.create({
  target: { minWidth: 44, minHeight: 48, alignItems: "center", justifyContent: "center" },
  pressed: { opacity: 0.5 },
})
