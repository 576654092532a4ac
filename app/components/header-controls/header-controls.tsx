import { DrawerActions } from "@react-navigation/native"
import { type StyleProp, StyleSheet, type TextStyle } from "react-native"
import { isRTL, translate } from "../../i18n"
import { color, typography } from "../../theme"
import { Icon, type IconType, iconLabel } from "../icon"
import { useNavigation } from "../navigating"
import { Pressable } from "../pressable"
import { Text } from "../text"

/**
 * The title of every header, also of those that screens draw themselves. With another `fontWeight`, Android
 * would look for another font.
 */
export const headerTitleStyle = { fontFamily: typography.bold, fontSize: 20, fontWeight: "normal" } as const

const target = { minWidth: 48, minHeight: 48, alignItems: "center", justifyContent: "center" } as const

/** A text button for a slot of the navigator's header. */
export const HeaderAction = (
  onPress: () => unknown,
  text: string,
  textStyle?: StyleProp<TextStyle>,
  disabled = false,
) => (
  <Pressable role="button" disabled={disabled} onPress={() => onPress()} style={[target, { marginEnd: 8 }]}>
    <Text style={[styles.action, textStyle, disabled && styles.off]}>{text}</Text>
  </Pressable>
)

/** An icon button for a slot of the navigator's header; `side` is the end of the bar that it stands at. */
export const HeaderIconBtn = (
  onPress: () => unknown,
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

type WayOutProps = { style?: StyleProp<TextStyle> }

/** Opens the drawer. */
export const MenuButton = ({ style }: WayOutProps) => {
  const navigation = useNavigation()
  const open = () => navigation.dispatch(DrawerActions.openDrawer())
  return HeaderIconBtn(open, "menu", "Ionicons", "LEFT", style)
}

/** Goes back to the previous screen, or calls `onPress` instead. */
export const BackButton = ({ onPress, style }: WayOutProps & { onPress?: () => void }) => {
  const navigation = useNavigation()
  const chevron = isRTL() ? "chevron-right" : "chevron-left"
  const goBack = onPress ?? navigation.goBack
  return HeaderIconBtn(goBack, chevron, "Feather", "LEFT", style, translate("common.back"))
}

/** Goes from a tab to Home, which is below all tabs. For an admin, Home is the first tab. */
export const HomeButton = () => {
  const navigation = useNavigation()
  const goHome = () => {
    const around = navigation.getParent()
    if (around?.canGoBack()) around.goBack()
    else navigation.goBack()
  }
  return (
    <Pressable role="button" onPress={goHome} style={styles.home}>
      <Icon name="chevron-back" />
      <Text tx="appDrawer.home" />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  home: { flexDirection: "row", alignItems: "center", minHeight: 48, paddingHorizontal: 8 },
  action: { fontFamily: typography.primary, fontSize: 16, color: color.azureRadiance, textAlign: "center" },
  off: { color: color.grayChateau },
})
