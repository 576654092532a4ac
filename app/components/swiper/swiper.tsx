import type { ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { Gesture, GestureDetector } from "react-native-gesture-handler"
import Animated, { clamp, useAnimatedStyle, useSharedValue, withSpring } from "react-native-reanimated"
import { isRTL, translate } from "../../i18n"
import { palette } from "../../theme"
import { Icon } from "../icon"
import { Pressable } from "../pressable"

type SwiperProps = {
  /** Whether the row can be swiped. */
  showMe?: boolean
  /** Deletes what the row shows. */
  onPress: () => void
  children: ReactNode
}

/** A row that uncovers a delete button at its end when it is swiped. */
export const Swiper = ({ showMe, ...row }: SwiperProps) => (showMe ? <SwipeRow {...row} /> : row.children)

/** How much further the finger moves than the row. */
const friction = 2
/** How far the row has to be moved, so that it goes on by itself when released. */
const threshold = 30
const spring = { damping: 30, stiffness: 300, mass: 1, overshootClamping: true }

// Not the gesture library's own swipeable row: that covers a panel on the left, which then can't be pressed.
const SwipeRow = ({ onPress, children }: Omit<SwiperProps, "showMe">) => {
  const isMirrored = isRTL()
  const towardsPanel = isMirrored ? 1 : -1
  const panelWidth = useSharedValue(0)
  const uncovered = useSharedValue(0)
  const uncoveredBefore = useSharedValue(0)

  const pan = Gesture.Pan()
    .activeOffsetX([-10, 10])
    .failOffsetY([-10, 10])
    .onStart(() => {
      uncoveredBefore.value = uncovered.value
    })
    .onUpdate(({ translationX }) => {
      const moved = (towardsPanel * translationX) / friction
      uncovered.value = clamp(uncoveredBefore.value + moved, 0, panelWidth.value)
    })
    .onEnd(() => {
      const moved = uncovered.value - uncoveredBefore.value
      const staysOpen = uncoveredBefore.value > 0 ? moved > -threshold : moved >= threshold
      uncovered.value = withSpring(staysOpen ? panelWidth.value : 0, spring)
    })
  const moveTo = (width: number) => {
    uncovered.value = withSpring(width, spring)
  }

  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: towardsPanel * uncovered.value }] }))
  // Nearly invisible while the row is closed, because the content may be transparent. With an opacity of 0,
  // screen readers would leave the button out.
  const appear = useAnimatedStyle(() => ({ opacity: uncovered.value > 0 ? 1 : 0.02 }))
  const grow = useAnimatedStyle(() => ({
    transform: [{ scale: isMirrored ? 1 : Math.min((uncovered.value * friction) / 80, 1) }],
  }))

  return (
    <View style={styles.row}>
      <Animated.View
        style={[styles.panel, appear]}
        onLayout={({ nativeEvent }) => {
          panelWidth.value = nativeEvent.layout.width
        }}
      >
        <Pressable
          role="button"
          aria-label={translate("common.delete")}
          // Uncovers the button when it gets the focus by keyboard.
          onFocus={() => moveTo(panelWidth.value)}
          onBlur={() => moveTo(0)}
          onPress={() => {
            onPress()
            moveTo(0)
          }}
          style={styles.button}
        >
          <Animated.View style={grow}>
            <Icon
              type="MaterialIcons"
              name="delete-forever"
              size={35}
              color={palette.red_500}
              style={styles.glyph}
            />
          </Animated.View>
        </Pressable>
      </Animated.View>
      <GestureDetector gesture={pan} touchAction="pan-y">
        <Animated.View style={slide}>{children}</Animated.View>
      </GestureDetector>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { overflow: "hidden" },
  panel: {
    position: "absolute",
    top: 0,
    bottom: 0,
    end: 0,
    width: "20%",
    borderRadius: 10,
    backgroundColor: palette.lightGray,
  },
  button: { flex: 1, alignItems: "center", justifyContent: "center" },
  glyph: { width: 40, marginHorizontal: 10, textAlign: "center" },
})
