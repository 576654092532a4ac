import type { ReactElement, RefAttributes } from "react"
import type { FlatList, FlatListProps } from "react-native"
import { FlatList as PackageList } from "react-native-actions-sheet"

export { ScrollView as SheetScrollView } from "react-native-actions-sheet"

/** The package declares the wrong type for `ref`: it gets the list itself. */
export const SheetFlatList = PackageList as <Item>(
  props: FlatListProps<Item> & RefAttributes<FlatList<Item>>,
) => ReactElement
