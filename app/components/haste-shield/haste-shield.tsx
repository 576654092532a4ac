import { StyleSheet, View } from "react-native"
import { doublePressMs } from "../../utils/double-press"
import { useLasting } from "../loading"

/**
 * Covers a screen, sheet or dialog that has just opened. The second tap of a double press was meant for the
 * button that opened it, and would hit something that the user hasn't seen yet.
 */
export const HasteShield = ({ isOpen = true }) =>
  // Without `collapsable={false}`, a phone leaves out a view that draws nothing.
  useLasting(isOpen, doublePressMs) ? null : <View collapsable={false} style={StyleSheet.absoluteFill} />
