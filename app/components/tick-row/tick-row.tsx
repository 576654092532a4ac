import type { ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { color } from "../../theme"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"

type TickRowProps = {
  text: string
  /** Stands below the text. */
  note?: ReactNode
  isTicked: boolean
  /** Whether a box shows where a tick can be. Without it, only ticked rows have a mark. */
  hasBox?: boolean
  /** The colour of the tick. */
  tint?: string
  onPress: () => void
}

/** A row of a list in which several can be chosen. */
export const TickRow = ({ text, note, isTicked, hasBox, tint = color.primary, onPress }: TickRowProps) => (
  <Pressable
    role="checkbox"
    aria-checked={isTicked}
    onPress={onPress}
    style={({ pressed }) => [styles.row, pressed && styles.pressed]}
  >
    <View style={styles.texts}>
      <Text style={styles.text}>{text}</Text>
      {note}
    </View>
    {hasBox ? (
      <Icon name={isTicked ? "checkbox" : "square-outline"} color={isTicked ? tint : color.grayChateau} />
    ) : (
      isTicked && <Icon name="checkmark-circle" size={26} color={tint} />
    )}
  </Pressable>
)

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.line,
  },
  pressed: { backgroundColor: color.greyBackground },
  texts: { flex: 1 },
  text: { fontSize: 16, lineHeight: 23 },
})
