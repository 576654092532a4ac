import { doublePressMs } from "../../utils/double-press"
import { useLasting } from "./use-lasting"

/**
 * True once something that has just opened, a screen or a sheet, can be meant by a press. The second press of an impatient
 * thumb still means the button that opened it, and would choose or close what nobody has seen yet.
 */
export const useSettled = (isOpen: boolean) => useLasting(isOpen, doublePressMs)
