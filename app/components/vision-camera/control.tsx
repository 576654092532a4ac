import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from "react-native"
import { color } from "../../theme"
import { Icon, type IconType } from "../icon"

type ControlProps = {
  icon: string
  type?: IconType
  /** Of the glyph; the circle is as big as it needs. */
  size?: number
  /** What a screen reader calls it. */
  label: string
  /** Of a control that switches something on and off. */
  isOn?: boolean
  disabled?: boolean
  onPress: () => void
  style?: StyleProp<ViewStyle>
}

/** A round button that can be made out over any picture. */
export const Control = ({ icon, type, size = 24, label, isOn, disabled, onPress, style }: ControlProps) => (
  <Pressable
    role={isOn === undefined ? "button" : "switch"}
    aria-label={label}
    aria-checked={isOn}
    disabled={disabled}
    hitSlop={7}
    onPress={onPress}
    style={({ pressed }) => [styles.circle, (pressed || disabled) && styles.pressed, style]}
  >
    <Icon name={icon} type={type} size={size} color={color.light} />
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
  pressed: { opacity: 0.5 },
})
