import { OtherHelper } from "../../helpers/other-helper"
import { StartEndDayTimeHelper } from "../../helpers/start-end-day-time-helper"
import { VisitHelper } from "../../helpers/visit-helper"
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

    /** The day is over: the phone forgets the running visit, without a word to the back office. */
    async forcingEndVisit(): Promise<void> {
      self.setStatus("pending")
      try {
        const { representativeStore, visitStore } = self.rootStore
        await new VisitHelper().forgetCurrentVisit()
        await location.removeGeofence()
        visitStore.updateCurrentVisitData({})
        await visitStore.updateProductLines([])
        self.updateSelectedClientData(null)
        if (representativeStore.repData.permissions?.repCanMakeCall) await OtherHelper.resetStartEndCall()
        self.updateVisitStatus("")
        self.setStatus("done")
      } catch (error) {
        self.setStatus("error")
        reportError("forgetting the running visit", error)
      }
    },
  }
}
