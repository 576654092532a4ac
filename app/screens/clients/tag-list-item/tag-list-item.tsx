import { memo, useRef } from "react"
import { StyleSheet, View } from "react-native"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color, tailwindPalette, typography } from "../../../theme"

type TagListItemProps = { isChecked?: boolean; title?: string; handlePressItem: () => void }

/** A row of a list in which several entries can be ticked. */
export const TagListItem = (props: TagListItemProps) => {
  // A row is drawn again only if its title or tick changes. The ref makes a press call the latest handler.
  const latest = useRef(props)
  latest.current = props
  return <Row {...props} handlePressItem={() => latest.current.handlePressItem()} />
}

const looksTheSame = (before: TagListItemProps, now: TagListItemProps) =>
  before.isChecked === now.isChecked && before.title === now.title

const Row = memo(function Row({ isChecked = false, title, handlePressItem }: TagListItemProps) {
  return (
    <Pressable
      role="checkbox"
      aria-checked={isChecked}
      onPress={handlePressItem}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={[styles.circle, isChecked && styles.checked]} />
      <Text style={styles.title} numberOfLines={2}>
        {title}
      </Text>
    </Pressable>
  )
}, looksTheSame)

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    height: 55,
    paddingStart: 20,
    borderBottomWidth: 0.4,
    borderColor: color.palette.grayChateau,
  },
  pressed: { backgroundColor: color.lightGray },
  circle: {
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: tailwindPalette.blue[500],
    backgroundColor: color.porcelain,
  },
  checked: { backgroundColor: tailwindPalette.blue[500] },
  title: { flex: 1, fontFamily: typography.primary, color: color.blackDark },
})
