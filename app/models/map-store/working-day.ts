import { follow } from "../../database/followed"
import { StartEndDayTimeHelper } from "../../helpers/start-end-day-time-helper"
import { translate } from "../../i18n"
import { reportError } from "../../platform/crash-reporter"
import { location } from "../../platform/location"
import { reporting } from "../../utils/failures"
import type { MapState } from "./map-state"

const anyPosition = { timeoutSeconds: 5, maximumAgeMs: 60_000, desiredAccuracyMeters: 1000, samples: 1 }

type Day = Readonly<{ startTime: number; endTime: number }>

/** By this phone's clock. */
export const isDayOver = ({ endTime }: { endTime: number }) => endTime - Date.now() < 1000

/** A day can run out while the application is closed. */
export const isDayRunning = async () => {
  const day = await StartEndDayTimeHelper.getStartEndOfDayTimeWorking()
  return day.open && !isDayOver(day)
}

/** The representative's day at the back office begins and ends where he is. */
export const workingDay = (self: MapState) => {
  /** Latitude first, as the back office wants it here. */
  const geoPoint = async () => {
    // Who opens the application only to begin or end his day is faster than its first position.
    if (!self.isLocated) {
      const found = await location.getCurrentPosition(anyPosition).catch(() => undefined)
      if (found && !self.isLocated) {
        self.updateMyLocation(found.coords)
        self.updateMyLocationAccuracy(found.coords.accuracy)
      }
    }
    const { latitude, longitude } = self.myLocation
    return { coordinates: [latitude, longitude], type: "Point" }
  }

  return {
    /** What this phone knows of the day. */
    ...StartEndDayTimeHelper,

    /**
     * Shows the day as it is, and whenever it has begun or ended: the answer may come to a window that is closed by now.
     * Ends when its answer is called.
     */
    followWorkingDay(show: (day: Day | undefined) => void) {
      const read = async () => {
        const day = await StartEndDayTimeHelper.getStartEndOfDayTimeWorking()
        show(day.open && day.endTime ? day : undefined)
      }
      // Where it can't be read, it can still be started.
      void read().catch(() => show(undefined))
      // A sign-out takes the record away, which ends no day.
      return follow(["StartEndTime"], () =>
        reporting("reading the day", async () => StartEndDayTimeHelper.isKept() && read()),
      )
    },

    /** The phone knows of the day as soon as the back office does, whatever else is still to come. */
    async startWorkingDay() {
      const day = await self.environment.api.startTimeWorking({ geoPoint: await geoPoint() })
      // Such a day would end at once, and a running visit with it.
      if (isDayOver(day)) throw new Error(translate("mapViewScreen.timeError"))
      const { plan: _plan, ...started } = day
      await StartEndDayTimeHelper.updateStartEndOfDayTimeWroking({ ...started, open: true })
      location.setOdometer(day.odometer ?? 0).catch((error) => reportError("setting the odometer", error))
      void self.rootStore.reminderStore.getClientReminders(false)
      void reporting("asking for the last numbers", self.rootStore.salesStore.refreshCounts)
      return day
    },

    async endWorkingDay() {
      const odometer = await location.getOdometer()
      return self.environment.api.endTimeWorking({ geoPoint: await geoPoint(), odometer })
    },

    /** The day is over, and with it the running visit: nobody tells the back office of its end. */
    forcingEndVisit: (): Promise<void> => self.rootStore.visitStore.forgetVisit(),
  }
}
