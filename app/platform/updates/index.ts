import * as Updates from "expo-updates"
import { navigationRef } from "../navigate"
import { leavePrinter } from "../printer/bluetooth-manager"

/**
 * Whether a restart would lose what was typed into a payment or a form, or start a sign-in again that has
 * gone on for minutes.
 */
const isAtWork = () =>
  navigationRef.isReady() &&
  (navigationRef.canGoBack() || navigationRef.getCurrentRoute()?.name === "loginScreen")

/** Updates of the application's own code that come without a store. */
export const updates = {
  isAvailable: async () => (await Updates.checkForUpdateAsync()).isAvailable,
  /**
   * Downloads the update and restarts the application with it. On a slow network that takes minutes: if the
   * representative is at work by then, the next start installs it.
   */
  async install() {
    await Updates.fetchUpdateAsync()
    if (isAtWork()) return
    await leavePrinter()
    await Updates.reloadAsync()
  },
}
