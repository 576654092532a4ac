export { FlatList as SheetFlatList, ScrollView as SheetScrollView } from "react-native-actions-sheet"
export { BottomSheet } from "./bottom-sheet"
export { type SheetHandle, SheetManager } from "./sheet-manager"
