import type { ValuesOf } from "../database/engine/types"
import { database, saveReceived, written } from "../database/records"

const id = "day"

/** The working day. */
export const StartEndDayTimeHelper = {
  /** Changes only the given fields. */
  updateStartEndOfDayTimeWroking: (day: Omit<ValuesOf<"StartEndTime">, "id">) =>
    written((db) => saveReceived(db, "StartEndTime", [{ ...day, id }])),

  isKept: () => database().get("StartEndTime", id) !== undefined,

  /** Without a stored day, returns one that hasn't been started. */
  async getStartEndOfDayTimeWorking() {
    const day = database().get("StartEndTime", id)
    return {
      startTime: day?.startTime ?? 0,
      endTime: day?.endTime ?? 0,
      timeZone: day?.timeZone ?? "Asia/Amman",
      startTimes: day?.startTimes ?? [],
      endTimes: day?.endTimes ?? [],
      open: day?.open ?? false,
      odometer: day?.odometer ?? 0,
    }
  },
}
