export { BottomSheet } from "./bottom-sheet"
export { SheetFlatList, SheetScrollView } from "./scrolling"
export { type SheetHandle, SheetManager } from "./sheet-manager"
