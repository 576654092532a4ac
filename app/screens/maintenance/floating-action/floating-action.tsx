import { type ReactElement, useState } from "react"
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import Animated, {
  interpolate,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from "react-native-reanimated"
import { Hideable } from "../../../components/hideable"
import { Icon } from "../../../components/icon"
import { useBackKey } from "../../../components/navigating"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color, shadows, typography } from "../../../theme"

export type FloatingActionEntry = {
  name: string | null
  /** Drawn inside the circle. */
  icon: ReactElement
  /** The style of the circle. */
  style?: StyleProp<ViewStyle>
  key: string
  onPressItem: (key: string) => void
}

type FloatingActionProps = {
  /** The first one sits nearest to the button. */
  actions: FloatingActionEntry[]
  style?: StyleProp<ViewStyle>
  floatingStyle?: StyleProp<ViewStyle>
}

const spring = { damping: 16, stiffness: 230, mass: 1 }

/** A round plus button in the lower corner that opens a column of actions. */
export const FloatingAction = ({ actions, style, floatingStyle }: FloatingActionProps) => {
  const [isOpen, setIsOpen] = useState(false)
  /** 0 is closed, 1 is open. */
  const unfolded = useSharedValue(0)
  const toggle = () => {
    unfolded.value = withSpring(isOpen ? 0 : 1, spring)
    setIsOpen(!isOpen)
  }
  useBackKey(toggle, isOpen)
  const turn = useAnimatedStyle(() => ({ transform: [{ rotate: `${unfolded.value * 45}deg` }] }))

  return (
    <>
      {isOpen && <View style={styles.overlay} />}
      <View style={[styles.place, style]} pointerEvents="box-none">
        {actions.map((action, index) => (
          <Entry
            key={action.key}
            action={action}
            index={index}
            isOpen={isOpen}
            unfolded={unfolded}
            onPress={() => {
              action.onPressItem(action.key)
              toggle()
            }}
          />
        ))}
        <Pressable
          role="button"
          aria-label={isOpen ? translate("common.close") : actions.map(({ name }) => name).join(", ")}
          aria-expanded={isOpen}
          onPress={toggle}
          style={styles.main}
        >
          <Animated.View style={[styles.circle, { backgroundColor: "#f02a4b" }, floatingStyle, turn]}>
            <Icon type="AntDesign" name="plus" size={24} color={color.light} />
          </Animated.View>
        </Pressable>
      </View>
    </>
  )
}

type EntryProps = {
  action: FloatingActionEntry
  index: number
  isOpen: boolean
  unfolded: SharedValue<number>
  onPress: () => void
}

const Entry = ({ action, index, isOpen, unfolded, onPress }: EntryProps) => {
  const rise = useAnimatedStyle(() => ({
    opacity: interpolate(unfolded.value, [0, 0.5, 1], [0, 0, 1]),
    transform: [{ translateY: -unfolded.value * (60 + 60 * index) }, { scale: unfolded.value }],
  }))
  return (
    <Animated.View style={[styles.entry, rise]}>
      <Hideable isHidden={!isOpen} style={styles.row}>
        <Pressable role="button" hitSlop={8} onPress={onPress} style={styles.label}>
          <Text style={styles.name} numberOfLines={1}>
            {action.name}
          </Text>
        </Pressable>
        <View style={[styles.circle, action.style]}>{action.icon}</View>
      </Hideable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  overlay: { ...StyleSheet.absoluteFill, zIndex: 9999, backgroundColor: color.overlay },
  place: { position: "absolute", end: 50, bottom: 80, zIndex: 99999, width: 280, height: 48 },
  main: { position: "absolute", end: -25, bottom: 0 },
  circle: {
    width: 48,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 24,
    backgroundColor: color.internationalOrang,
    boxShadow: shadows.floating,
  },
  entry: { position: "absolute", end: -25, bottom: 0 },
  row: { flexDirection: "row", alignItems: "center" },
  label: {
    marginEnd: 7,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 6,
    backgroundColor: color.light,
  },
  name: { fontFamily: typography.primary, fontSize: 15, color: color.blackDark },
})
