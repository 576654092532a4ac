import type { AlertButton, AlertOptions, AlertRequest, PresentAlert } from "./types"

/**
 * Several alerts may be raised at once, and a phone would show only the last of them. So they wait for each other:
 * one is shown when the one before has gone.
 */
export const inTurn = (present: PresentAlert) => {
  const open: AlertRequest[] = []

  const presentFirst = () => {
    const request = open[0]
    if (!request) return
    present(request, (pressed) => {
      open.shift()
      presentFirst()
      if (pressed) pressed.onPress?.()
      else request.options.onDismiss?.()
    })
  }

  return (
    title: string,
    message?: string,
    buttons: AlertButton[] = [{ text: "OK" }],
    options: AlertOptions = {},
  ) => {
    open.push({ title, message, buttons, options })
    if (open.length === 1) presentFirst()
  }
}
