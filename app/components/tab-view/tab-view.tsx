/*
 * Shows a bar of tabs above a strip with all scenes side by side, and moves the strip to the open
 * one. The caller owns the index: a press or a finished swipe only reports the wanted position,
 * and the new index comes back as a prop. One shared value, the place, drives both the strip and
 * the indicator, so they move together while a finger drags or a glide runs.
 */
import { type ReactNode, useEffect, useState } from "react"
import { Platform, StyleSheet, useWindowDimensions, View } from "react-native"
import { Gesture, GestureDetector } from "react-native-gesture-handler"
import Animated, { clamp, useAnimatedStyle, useSharedValue, withTiming } from "react-native-reanimated"
import { scheduleOnRN } from "react-native-worklets"
import { isRTL } from "../../i18n"
import { color } from "../../theme"
import { Hideable } from "../hideable"
import { Pressable } from "../pressable"
import { Text } from "../text"

export type Tab = { key: string; title: string; scene: ReactNode }

type TabViewProps = {
  tabs: readonly Tab[]
  index: number
  onIndexChange: (index: number) => void
  /** Stands between the bar and the open tab. */
  banner?: ReactNode
}

const glide = { duration: 220 }

/** Tabs to press or to swipe. Each is mounted when it first opens, and then stays. */
export const TabView = ({ tabs, index, onIndexChange, banner }: TabViewProps) => {
  // The window's width serves for the first render, until the layout reports the real one.
  const [width, setWidth] = useState(useWindowDimensions().width)
  const [opened, setOpened] = useState([index])
  // Setting state while rendering makes React render again at once, so the newly opened scene is
  // there before anything shows. The check keeps this from looping.
  if (!opened.includes(index)) setOpened([...opened, index])

  const last = tabs.length - 1
  // The sign of a movement towards the next tab: to the left, or to the right where the layout is
  // mirrored.
  const towardsNext = isRTL() ? 1 : -1
  /** The position in tabs: 0.5 while a finger has moved half-way from the first to the second. */
  const place = useSharedValue(index)
  // The translation counts from the start of the gesture, so it has to be added to the place at
  // that moment, not to the current one.
  const placeBefore = useSharedValue(index)
  // Covers index changes by a press or by the caller. After a swipe it glides to the same target
  // again.
  useEffect(() => {
    place.value = withTiming(index, glide)
  }, [index, place])

  const pan = Gesture.Pan()
    .activeOffsetX([-16, 16])
    .failOffsetY([-12, 12])
    .onStart(() => {
      placeBefore.value = place.value
    })
    .onUpdate(({ translationX }) => {
      // At a width of 400, a drag of 100 to the left from the first tab gives 0 + 100 / 400 =
      // 0.25. The clamp stops the strip at the first and last tab.
      place.value = clamp(placeBefore.value + (towardsNext * translationX) / width, 0, last)
    })
    .onEnd(({ velocityX }) => {
      // A fast swipe is enough, however short.
      const next = clamp(Math.round(place.value + (towardsNext * velocityX) / 1500), 0, last)
      // Also needed when the tab stays the same, because no index change would then bring the
      // strip back. Released at 0.2 with a velocity of -600, left to right, it goes on to
      // round(0.2 + 0.4) = 1.
      place.value = withTiming(next, glide)
      // Gesture callbacks run on the UI thread, while the caller's function belongs to the React
      // Native one.
      if (next !== index) scheduleOnRN(onIndexChange, next)
    })

  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: towardsNext * place.value * width }] }))
  // The indicator moves against the strip and by one tab's width per place: with three tabs in
  // 360, place 1 shifts the strip by 360 and the indicator by 120.
  const follow = useAnimatedStyle(() => ({
    transform: [{ translateX: (-towardsNext * place.value * width) / tabs.length }],
  }))

  return (
    <View style={styles.view} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <View role="tablist" style={styles.bar}>
        {tabs.map(({ key, title }, position) => (
          <Pressable
            key={key}
            role="tab"
            aria-selected={position === index}
            onPress={() => onIndexChange(position)}
            onLongPress={() => onIndexChange(position)}
            style={styles.tab}
          >
            <Text style={[styles.title, position === index && styles.openTitle]} numberOfLines={1}>
              {title}
            </Text>
          </Pressable>
        ))}
        <Animated.View style={[styles.indicator, { width: width / tabs.length }, follow]} />
      </View>
      {banner}
      <GestureDetector gesture={pan} touchAction="pan-y">
        <Animated.View style={[styles.scenes, { width: width * tabs.length }, slide]}>
          {tabs.map(({ key, scene }, position) => (
            <Hideable key={key} role="tabpanel" isHidden={position !== index} style={{ width }}>
              {opened.includes(position) && scene}
            </Hideable>
          ))}
        </Animated.View>
      </GestureDetector>
    </View>
  )
}

const styles = StyleSheet.create({
  view: {
    flex: 1,
    // With "hidden", a browser would scroll to another tab when something in it gets the focus.
    overflow: Platform.OS === "web" ? ("clip" as "hidden") : "hidden",
  },
  bar: {
    flexDirection: "row",
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
    backgroundColor: color.light,
  },
  tab: { flex: 1, minHeight: 48, alignItems: "center", justifyContent: "center", paddingHorizontal: 8 },
  title: { fontSize: 15, color: color.palette.grey_500 },
  openTitle: { fontWeight: "bold", color: color.darkPurple },
  indicator: { position: "absolute", bottom: 0, start: 0, height: 3, backgroundColor: color.darkPurple },
  scenes: { flex: 1, flexDirection: "row" },
})
