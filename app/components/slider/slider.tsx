/*
 * Turns a touch, an arrow key or a screen reader's action into a wished number, which `choose`
 * rounds to a step, limits to the range and reports. The value belongs to the caller: the thumb
 * moves when the new `value` comes back as a prop.
 */
import { useMemo, useRef, useState } from "react"
import { StyleSheet, View } from "react-native"
import { Gesture, GestureDetector } from "react-native-gesture-handler"
import { isRTL } from "../../i18n"
import { color } from "../../theme"

type SliderProps = {
  value: number
  minimumValue: number
  maximumValue: number
  step: number
  onValueChange: (value: number) => void
  /** What a screen reader calls it. */
  label: string
  /** The colour of the filled part and of the thumb. */
  color?: string
}

/** Chooses a number by sliding, or by a tap anywhere on the line. */
export const Slider = (props: SliderProps) => {
  const { value, minimumValue, maximumValue, step, label, color: tint = color.primary } = props
  const [width, setWidth] = useState(0)
  // The gesture is made once and keeps the functions of the first render. They read the current
  // props and width from here, or they would go on using the first ones.
  const latest = useRef({ ...props, width })
  latest.current = { ...props, width }

  const choose = (wished: number) => {
    const { value, minimumValue, maximumValue, step, onValueChange } = latest.current
    // Steps count from the minimum, not from zero: with a minimum of 1 and a step of 0.5, a wish
    // of 2.3 is 2.6 steps, rounded to 3, which gives 2.5.
    const steps = Math.round((wished - minimumValue) / step)
    // Steps such as 0.1 add up to 0.30000000000000004.
    const stepped = Number((minimumValue + steps * step).toFixed(6))
    // Limited after rounding, since a step may overshoot: from 0 to 10 in steps of 4, a wish of 10
    // rounds to 12 and becomes 10. The maximum can thus be chosen even when it's on no step.
    const chosen = Math.min(Math.max(stepped, minimumValue), maximumValue)
    if (chosen !== value) onValueChange(chosen)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: what it needs is read when it's needed.
  const sliding = useMemo(() => {
    const follow = ({ x }: { x: number }) => {
      const { width, minimumValue, maximumValue } = latest.current
      // Before the first layout the width is 0, and the division below would give no usable
      // number.
      if (width === 0) return
      // From 0 to 10 on a width of 200, a touch at 50 means 2.5, or 7.5 from right to left. A
      // finger beyond the line gives a ratio outside 0 to 1, which `choose` limits.
      const ratio = (isRTL() ? width - x : x) / width
      choose(minimumValue + ratio * (maximumValue - minimumValue))
    }
    return Gesture.Pan().runOnJS(true).minDistance(0).onBegin(follow).onUpdate(follow)
  }, [])

  const towardsEnd = isRTL() ? -step : step
  const keys = new Map([
    ["ArrowUp", step],
    ["ArrowDown", -step],
    ["ArrowRight", towardsEnd],
    ["ArrowLeft", -towardsEnd],
  ])
  // Only browsers report keys, and React Native's types don't know them.
  const keyboard: object = {
    onKeyDown(event: KeyboardEvent) {
      const change = keys.get(event.key)
      // Other keys, such as Tab, keep their effect in the browser.
      if (!change) return
      event.preventDefault()
      choose(value + change)
    },
  }

  const filled = `${((value - minimumValue) / (maximumValue - minimumValue)) * 100}%` as const
  return (
    <GestureDetector gesture={sliding}>
      <View
        {...keyboard}
        tabIndex={0}
        role="slider"
        aria-label={label}
        aria-valuemin={minimumValue}
        aria-valuemax={maximumValue}
        aria-valuenow={value}
        accessibilityActions={[{ name: "increment" }, { name: "decrement" }]}
        onAccessibilityAction={({ nativeEvent: { actionName } }) =>
          choose(value + (actionName === "increment" ? step : -step))
        }
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={styles.target}
      >
        <View style={styles.line}>
          <View style={[styles.line, { width: filled, backgroundColor: tint }]} />
        </View>
        <View style={[styles.thumb, { start: filled, backgroundColor: tint }]} />
      </View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  target: { height: 48, justifyContent: "center", marginHorizontal: 14 },
  line: { height: 6, borderRadius: 3, backgroundColor: color.palette.alto },
  thumb: {
    position: "absolute",
    width: 28,
    height: 28,
    marginStart: -14,
    borderRadius: 14,
    borderWidth: 3,
    borderColor: color.light,
    boxShadow: "0 1px 4px rgba(0, 0, 0, 0.4)",
  },
})
