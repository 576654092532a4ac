import { requireOptionalNativeModule } from "expo"
import type { ClockSettings } from "./types"

// Our own module for Android, in `modules/clock-settings`. iOS keeps these settings to itself.
const settings = requireOptionalNativeModule<ClockSettings>("ClockSettings")

export const clockSettings: ClockSettings = {
  isTimeAutomatic: async () => settings?.isTimeAutomatic(),
  isAutomaticTimeZone: async () => settings?.isAutomaticTimeZone(),
}
