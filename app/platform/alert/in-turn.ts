import { translate } from "../../i18n"
import { doublePressMs } from "../../utils/double-press"
import { isRecent } from "../../utils/recent"
import type { AlertButton, AlertOptions, AlertRequest, PresentAlert } from "./types"

/** Puts the cancel buttons first, as in the application's own dialogs. */
const inOrder = (buttons: readonly AlertButton[]) => {
  const isWayOut = ({ style }: AlertButton) => style === "cancel"
  return [...buttons.filter(isWayOut), ...buttons.filter((button) => !isWayOut(button))]
}

/** Shows alerts one after the other: of several at once, a phone would show only the last. */
export const inTurn = (present: PresentAlert) => {
  const open: AlertRequest[] = []

  const presentFirst = () => {
    const request = open[0]
    if (!request) return
    const shownAt = Date.now()
    present(request, (pressed) => {
      // The second tap of a double press lands outside the alert that the first tap opened: show it again
      // instead of dismissing it.
      if (!pressed && isRecent(shownAt, doublePressMs)) return presentFirst()
      open.shift()
      presentFirst()
      if (pressed) pressed.onPress?.()
      else request.options.onDismiss?.()
    })
  }

  return (
    title: string,
    message?: string,
    buttons: AlertButton[] = [{ text: translate("common.ok") }],
    options: AlertOptions = {},
  ) => {
    open.push({ title, message, buttons: inOrder(buttons), options })
    if (open.length === 1) presentFirst()
  }
}
