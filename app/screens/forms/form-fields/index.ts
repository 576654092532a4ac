export { MultiplePickerField } from "./multiple-picker-field"
export { PickerField } from "./picker-field"
export { TextField } from "./text-field"
export { type YesNo, YesNoField } from "./yes-no-field"
