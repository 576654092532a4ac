/*
 * A memoized row shows one field of an item with its tick and reports a press with the whole item.
 */
import { memo } from "react"
import { TickRow } from "../../../../components/tick-row"

export type Selectable = { readonly isSelected: boolean }

type MultiSelectItemProps<Item> = {
  item: Item
  /** The field of an item that the row shows. */
  name: keyof Item & string
  isSelected: boolean
  onPress: (item: Item) => void
}

const Row = <Item extends Selectable>({ item, name, isSelected, onPress }: MultiSelectItemProps<Item>) => (
  <TickRow text={String(item[name] ?? "")} isTicked={isSelected} onPress={() => onPress(item)} />
)
/**
 * `memo` loses the type parameter, so the cast restores it and `name` is still checked against the
 * item's fields.
 */
export const MultiSelectItem = memo(Row) as typeof Row
