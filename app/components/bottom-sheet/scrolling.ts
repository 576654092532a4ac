import type { ReactElement, RefAttributes } from "react"
import type { FlatList, FlatListProps } from "react-native"
import { FlatList as PackageList } from "react-native-actions-sheet"

export { ScrollView as SheetScrollView } from "react-native-actions-sheet"

/** By the package's types, its `ref` would get something else than the list. */
export const SheetFlatList = PackageList as <Item>(
  props: FlatListProps<Item> & RefAttributes<FlatList<Item>>,
) => ReactElement
