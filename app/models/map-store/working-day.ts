import { StartEndDayTimeHelper } from "../../helpers/start-end-day-time-helper"
import { reportError } from "../../platform/crash-reporter"
import { location } from "../../platform/location"
import type { MapState } from "./map-state"

/** The representative's day at the back office begins and ends where he is. */
export const workingDay = (self: MapState) => {
  /** Latitude first, as the back office wants it here. */
  const geoPoint = () => {
    const { latitude, longitude } = self.myLocation
    return { coordinates: [latitude, longitude], type: "Point" }
  }

  return {
    /** What this phone knows of the day. */
    ...StartEndDayTimeHelper,

    async startWorkingDay() {
      const day = await self.environment.api.startTimeWorking({ geoPoint: geoPoint() })
      location.setOdometer(day.odometer ?? 0).catch((error) => reportError("setting the odometer", error))
      await self.rootStore.reminderStore.getClientReminders(false)
      return day
    },

    async endWorkingDay() {
      const odometer = await location.getOdometer()
      return self.environment.api.endTimeWorking({ geoPoint: geoPoint(), odometer })
    },

    /** The day is over, and with it the running visit: nobody tells the back office of its end. */
    forcingEndVisit: (): Promise<void> => self.rootStore.visitStore.forgetVisit(),
  }
}
