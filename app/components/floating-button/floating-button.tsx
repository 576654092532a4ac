import { LinearGradient } from "expo-linear-gradient"
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { color, palette, shadows } from "../../theme"
import { Icon, type IconType, iconLabel } from "../icon"
import { Pressable } from "../pressable"

type FloatingButtonProps = {
  onPress: () => unknown
  iconName: string
  iconType: IconType
  iconStyle?: StyleProp<TextStyle>
  style?: StyleProp<ViewStyle>
  /** The fill. Without it, the circle is half orange, half red. */
  color?: string
  /** What a screen reader calls it. */
  label?: string
  disabled?: boolean
}

/** The padding below the last row of a list, so that it can be scrolled above the button. */
export const ROOM_FOR_FLOATING_BUTTON = 96

/** A round button in the lower corner, over the content of a screen. */
export const FloatingButton = ({
  onPress,
  iconName,
  iconType,
  iconStyle,
  style,
  color: fill,
  label = iconLabel(iconName),
  disabled,
}: FloatingButtonProps) => {
  const { bottom } = useSafeAreaInsets()
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={() => onPress()}
      style={[styles.place, { bottom: 24 + bottom }, style]}
    >
      <View style={[styles.circle, { backgroundColor: disabled ? color.disabled : fill }]}>
        {!fill && (
          <LinearGradient
            colors={[palette.internationalOrange, color.red]}
            start={{ x: 0, y: 0.25 }}
            end={{ x: 0.5, y: 1 }}
            locations={[0.5, 0.5]}
            style={StyleSheet.absoluteFill}
          />
        )}
        <Icon name={iconName} type={iconType} size={30} color={color.light} style={iconStyle} />
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  place: {
    position: "absolute",
    end: 24,
    borderRadius: 25,
    boxShadow: shadows.floating,
  },
  circle: {
    width: 50,
    height: 50,
    borderRadius: 25,
    overflow: "hidden",
    alignItems: "center",
    justifyContent: "center",
  },
})
