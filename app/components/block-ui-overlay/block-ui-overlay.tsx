import { StyleSheet, View, type ViewProps, type ViewStyle } from "react-native"
import { useCover } from "../../platform/reach"
import { color } from "../../theme"

const layer: ViewStyle = {
  ...StyleSheet.absoluteFill,
  width: "100%",
  height: "100%",
  zIndex: 9999,
  alignItems: "center",
  justifyContent: "center",
}

const presets = {
  default: { ...layer, backgroundColor: color.overlay },
  dark: { ...layer, backgroundColor: "rgba(0,0,0,0.7)" },
  light: { ...layer, backgroundColor: "rgba(0,0,0,0.2)" },
} satisfies Record<string, ViewStyle>

type BlockUiOverlayProps = ViewProps & { preset?: keyof typeof presets }

/**
 * Covers its parent while work is in progress, so that nothing under it can be touched. Its children are
 * centred.
 */
export const BlockUiOverlay = ({ preset = "default", style, ...rest }: BlockUiOverlayProps) => (
  <View ref={useCover()} aria-modal aria-busy {...rest} style={[presets[preset] ?? presets.default, style]} />
)
