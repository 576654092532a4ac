export type { TextPreset } from "./presets"
export { Text, type TextProps } from "./text"
export { TextInput } from "./text-input"
