import { Pressable, type StyleProp, StyleSheet, type TextStyle } from "react-native"
import { color, typography } from "../../theme"
import { Icon, type IconType, iconLabel } from "../icon"
import { Text } from "../text"

const target = { minWidth: 48, minHeight: 48, alignItems: "center", justifyContent: "center" } as const

/** A text button for a slot of the navigator's header. */
export const HeaderAction = (onPress: () => void, text: string, textStyle?: StyleProp<TextStyle>) => (
  <Pressable role="button" onPress={() => onPress()} style={[target, { marginEnd: 8 }]}>
    <Text style={[styles.action, textStyle]}>{text}</Text>
  </Pressable>
)

/** An icon button for a slot of the navigator's header; `side` is the end of the bar that it stands at. */
export const HeaderIconBtn = (
  onPress: () => void,
  iconName: string,
  iconType: IconType,
  side: "LEFT" | "RIGHT",
  iconStyle?: StyleProp<TextStyle>,
  label = iconLabel(iconName),
) => (
  <Pressable
    role="button"
    aria-label={label}
    onPress={() => onPress()}
    style={[target, side === "LEFT" ? { marginStart: 8 } : { marginEnd: 8 }]}
  >
    <Icon name={iconName} type={iconType} size={30} color={color.dark} style={iconStyle} />
  </Pressable>
)

const styles = StyleSheet.create({
  action: { fontFamily: typography.primary, fontSize: 16, color: color.azureRadiance, textAlign: "center" },
})
