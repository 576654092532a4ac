/*
 * Draws a rounded track with a round thumb that slides to its other end when the row is on. Both
 * positions and the thumb's size derive from one set of measurements.
 */
import { StyleSheet, View, type ViewStyle } from "react-native"
import Animated, { type CSSTransitionProperties } from "react-native-reanimated"
import { isRTL } from "../../i18n"
import { color } from "../../theme"

/** Shows whether a row is on. The row itself is the switch: a press anywhere on it toggles it. */
export const SwitchMark = ({ isOn, tint = color.darkPurple }: { isOn: boolean; tint?: string }) => (
  <View style={[styles.track, isOn && { backgroundColor: tint }]}>
    <Animated.View
      style={[styles.thumb, slide, isOn && { transform: [{ translateX: isRTL() ? -travel : travel }] }]}
    />
  </View>
)

/**
 * The thumb is 26 - 2 * 3 = 20 wide, so after a travel of 46 - 26 = 20 the same margin of 3
 * remains.
 */
const [width, height, margin] = [46, 26, 3]
const travel = width - height

/**
 * The resting position is spelled out so that the transition has a value at both ends.
 */
const slide: CSSTransitionProperties & ViewStyle = {
  transform: [{ translateX: 0 }],
  transitionProperty: "transform",
  transitionDuration: 150,
}

const styles = StyleSheet.create({
  track: { width, height, padding: margin, borderRadius: height / 2, backgroundColor: color.grayChateau },
  thumb: {
    width: height - 2 * margin,
    height: height - 2 * margin,
    borderRadius: height / 2,
    backgroundColor: color.light,
  },
})
