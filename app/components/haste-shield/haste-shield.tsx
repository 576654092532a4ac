import { StyleSheet, View } from "react-native"
import { doublePressMs } from "../../utils/double-press"
import { useLasting } from "../loading"

/**
 * Lies over what has just opened, a screen or a sheet. The second press of an impatient thumb still means the button that
 * opened it, and would choose or close what nobody has seen yet.
 */
export const HasteShield = ({ isOpen = true }) =>
  useLasting(isOpen, doublePressMs) ? null : <View style={StyleSheet.absoluteFill} />
