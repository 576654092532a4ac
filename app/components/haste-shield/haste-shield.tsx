import { StyleSheet, View } from "react-native"
import { doublePressMs } from "../../utils/double-press"
import { useLasting } from "../loading"

/**
 * Lies over what has just opened: a screen, a sheet, a dialog. The second press of an impatient thumb still means the button that
 * opened it, and would choose or close what nobody has seen yet.
 */
export const HasteShield = ({ isOpen = true }) =>
  // On a phone, a view that shows nothing would be left out.
  useLasting(isOpen, doublePressMs) ? null : <View collapsable={false} style={StyleSheet.absoluteFill} />
