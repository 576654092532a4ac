import { reloadAppAsync } from "expo"
import { AppState } from "react-native"
import { leavePrinter } from "../printer/bluetooth-manager"

/** Starts the application anew, as if it had been closed and opened. Nothing after the call is sure to run. */
export const restartApp = async () => {
  await leavePrinter()
  try {
    await reloadAppAsync()
  } catch {
    // The window was closed while the application records positions: without one, it can't restart.
    restartWhenOpened()
  }
}

/** Restarts the application, once, when it is next opened. */
export const restartWhenOpened = () => {
  const subscription = AppState.addEventListener("change", (state) => {
    if (state !== "active") return
    subscription.remove()
    void restartApp()
  })
}
