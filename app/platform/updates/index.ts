import * as Updates from "expo-updates"
import { navigationRef } from "../navigate"

/** Updates of the application's own code that come without a store. */
export const updates = {
  isAvailable: async () => (await Updates.checkForUpdateAsync()).isAvailable,
  /**
   * Fetches the update and starts the application with it. On a slow network that takes minutes: whoever has gone on to a
   * payment or a form meanwhile would lose what he has written there, and gets the update with the next start.
   */
  async install() {
    await Updates.fetchUpdateAsync()
    if (!(navigationRef.isReady() && navigationRef.canGoBack())) await Updates.reloadAsync()
  },
}
