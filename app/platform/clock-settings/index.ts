import { phoneSettings } from "../phone-settings"
import type { ClockSettings } from "./types"

export const clockSettings: ClockSettings = {
  isTimeAutomatic: async () => phoneSettings?.isTimeAutomatic(),
  isAutomaticTimeZone: async () => phoneSettings?.isAutomaticTimeZone(),
}
