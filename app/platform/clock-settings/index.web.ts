import { development } from "../development"
import type { ClockSettings } from "./types"

type Clock = { time?: boolean; timeZone?: boolean }
let clock: Clock = {}

development.event<Clock>(
  "clock",
  { "Set by hand": { time: false, timeZone: false }, Automatic: { time: true, timeZone: true } },
  (changed) => {
    clock = changed
  },
)

export const clockSettings: ClockSettings = {
  isTimeAutomatic: async () => clock.time,
  isAutomaticTimeZone: async () => clock.timeZone,
}
