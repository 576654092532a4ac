import * as Updates from "expo-updates"
import { navigationRef } from "../navigate"
import { leavePrinter } from "../printer/bluetooth-manager"

/** A restart would take what is written in a payment or a form, and begin a sign-in anew that has gone on for minutes. */
const isAtWork = () =>
  navigationRef.isReady() &&
  (navigationRef.canGoBack() || navigationRef.getCurrentRoute()?.name === "loginScreen")

/** Updates of the application's own code that come without a store. */
export const updates = {
  isAvailable: async () => (await Updates.checkForUpdateAsync()).isAvailable,
  /**
   * Fetches the update and starts the application with it. On a slow network that takes minutes: whoever is at work by then
   * gets it with the next start.
   */
  async install() {
    await Updates.fetchUpdateAsync()
    if (isAtWork()) return
    await leavePrinter()
    await Updates.reloadAsync()
  },
}
