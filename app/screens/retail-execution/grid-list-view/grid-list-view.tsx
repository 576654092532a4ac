import type { ReactElement } from "react"
import { FlatList, type FlatListProps, type StyleProp, View, type ViewStyle } from "react-native"

type GridListViewProps<Row extends object> = {
  data: readonly Row[]
  numColumns: number
  /** The field that identifies a row. */
  _id: keyof Row & string
  /** The style of the whole content, above all the space below the last card. */
  style?: StyleProp<ViewStyle>
  renderItem: (info: { item: Row }) => ReactElement
  ListEmptyComponent?: FlatListProps<Row>["ListEmptyComponent"]
}

/** Cards in a scrolling grid with `numColumns` columns. The cards can contain text fields. */
export const GridListView = <Row extends object>({
  data,
  numColumns,
  _id,
  style,
  renderItem,
  ListEmptyComponent,
}: GridListViewProps<Row>) => (
  <FlatList
    // A list can't change its number of columns: a new key mounts a new one.
    key={numColumns}
    data={data}
    numColumns={numColumns}
    keyExtractor={(row) => String(row[_id])}
    // Each card is one column wide, even if it is alone on the last line.
    renderItem={({ item }) => <View style={{ width: `${100 / numColumns}%` }}>{renderItem({ item })}</View>}
    contentContainerStyle={style}
    ListEmptyComponent={ListEmptyComponent}
    keyboardShouldPersistTaps="handled"
    automaticallyAdjustKeyboardInsets
    removeClippedSubviews={false}
  />
)
