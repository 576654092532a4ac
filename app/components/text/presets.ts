/*
 * Named text styles, each built on a common base and overriding only what differs.
 */
import type { TextStyle } from "react-native"
import { color, typography } from "../../theme"

const base: TextStyle = { fontFamily: typography.primary, fontSize: 14, color: color.text }

export const presets = {
  default: base,
  bold: { ...base, fontWeight: "bold" },
  header: { ...base, fontSize: 24, fontWeight: "bold" },
  fieldLabel: { ...base, fontSize: 13, color: color.dim },
  secondary: { ...base, fontSize: 9, color: color.dim },
} satisfies Record<string, TextStyle>

/**
 * Follows the keys above, so a new preset extends the type by itself.
 */
export type TextPreset = keyof typeof presets
