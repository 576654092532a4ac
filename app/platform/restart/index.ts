import { reloadAppAsync } from "expo"
import { AppState } from "react-native"
import { leavePrinter } from "../printer/bluetooth-manager"

/** Starts the application anew, as if it had been closed and opened. Nothing after the call is sure to run. */
export const restartApp = async () => {
  await leavePrinter()
  try {
    await reloadAppAsync()
  } catch {
    // Swept away while it records positions, it has no window to start in.
    restartWhenOpened()
  }
}

/** The same, once, as soon as somebody opens the application. */
export const restartWhenOpened = () => {
  const subscription = AppState.addEventListener("change", (state) => {
    if (state !== "active") return
    subscription.remove()
    void restartApp()
  })
}
