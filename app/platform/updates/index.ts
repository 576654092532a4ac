import * as Updates from "expo-updates"

/** Updates of the application's own code that come without a store. */
export const updates = {
  isAvailable: async () => (await Updates.checkForUpdateAsync()).isAvailable,
  /** Fetches the update and starts the application with it. */
  async install() {
    await Updates.fetchUpdateAsync()
    await Updates.reloadAsync()
  },
}
