import { reloadAppAsync } from "expo"

/** Starts the application anew, as if it had been closed and opened. Nothing after the call is sure to run. */
export const restartApp = () => reloadAppAsync()
