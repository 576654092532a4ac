/*
 * Draws one row of a multi-select list as a checkbox that shows a chosen field of its item and
 * reports a press with the whole item. The row holds no selection of its own, so the tick changes
 * only when the host passes a new value.
 */
import { memo } from "react"
import { Pressable, StyleSheet } from "react-native"
import { Icon } from "../../../components/icon"
import { Text } from "../../../components/text"
import { color } from "../../../theme"

export type Selectable = { readonly isSelected: boolean }

type MultiSelectItemProps<Item> = {
  item: Item
  /** The field to show. */
  name: keyof Item & string
  /**
   * Passed beside the item, although the item has it too: memo compares props one by one, so even
   * an item that was changed in place redraws its row when this differs.
   */
  isSelected: boolean
  onPress: (item: Item) => void
}

const Row = <Item extends Selectable>({ item, name, isSelected, onPress }: MultiSelectItemProps<Item>) => (
  <Pressable role="checkbox" aria-checked={isSelected} onPress={() => onPress(item)} style={styles.row}>
    <Text style={styles.name}>{String(item[name] ?? "")}</Text>
    {isSelected && <Icon name="checkmark-circle" size={26} color={color.orangeColor} />}
  </Pressable>
)
/**
 * memo loses the type parameter of a generic component. The cast gives it back, so `name` is still
 * checked against the item's keys.
 */
export const MultiSelectItem = memo(Row) as typeof Row

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 52,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderBottomColor: color.line,
  },
  name: { flex: 1, fontSize: 16, lineHeight: 23 },
})
