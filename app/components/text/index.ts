export type { TextPreset } from "./presets"
export { SearchInput } from "./search-input"
export { Text, type TextProps } from "./text"
export { TextInput } from "./text-input"
