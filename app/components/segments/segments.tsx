/*
 * Draws a row of tabs that keeps no state of its own. A press only hands the key to the caller,
 * and the marking moves once the caller passes that key back as `active`.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native"
import { color } from "../../theme"
import { Pressable } from "../pressable"
import { Text } from "../text"

type SegmentsProps<Key extends string> = {
  /**
   * The keys have to differ: each also serves as the React key, and equal ones would be marked
   * together.
   */
  segments: readonly { key: Key; label: string }[]
  active: Key
  /**
   * Also called for a press on the segment that is already active.
   */
  onPress: (key: Key) => void
  /** Fills the active one and colours the texts of the others. */
  tint?: string
  style?: StyleProp<ViewStyle>
}

/** A row of buttons of which one is active. */
export const Segments = <Key extends string>({
  segments,
  active,
  onPress,
  tint = color.primary,
  style,
}: SegmentsProps<Key>) => (
  <View role="tablist" style={[styles.row, { borderColor: tint }, style]}>
    {segments.map(({ key, label }) => (
      <Pressable
        key={key}
        role="tab"
        aria-selected={key === active}
        onPress={() => onPress(key)}
        style={[styles.segment, key === active && { backgroundColor: tint }]}
      >
        <Text style={[styles.label, { color: key === active ? color.light : tint }]} numberOfLines={2}>
          {label}
        </Text>
      </Pressable>
    ))}
  </View>
)

/**
 * `overflow: "hidden"` cuts the square corners of the outer segments to the row's rounded border.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", borderWidth: 1, borderRadius: 10, overflow: "hidden" },
  segment: {
    flex: 1,
    minHeight: 44,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 6,
    backgroundColor: color.light,
  },
  label: { fontWeight: "bold", textAlign: "center" },
})
