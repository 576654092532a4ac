export type { PickerOption } from "./options"
export { OptionsList } from "./options-list"
export { PickerActionSheet } from "./picker-action-sheet"
