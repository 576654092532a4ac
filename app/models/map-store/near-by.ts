import { changesShown } from "../../database/followed"
import { ClientHelper } from "../../helpers/client-helper"
import type { ClientPoint } from "../../helpers/client-queries"
import { ClientsHelper } from "../../helpers/clients-helper"
import { PlansHelper } from "../../helpers/plans-helper"
import { translate } from "../../i18n"
import { runInBackground } from "../../platform/background-task"
import { ifInsideGeofencing } from "../../utils/location"
import { showToast } from "../../utils/toast"
import type { MapState } from "./map-state"

/** How far the phone may move before all distances are measured again. */
const toleranceMeters = 500

/** Near-by mode: the distance to each client is stored, so that lists can begin with the nearest. */
export const nearBy = (self: MapState) => {
  let isMeasuring = false
  /** A new client has no distance yet; as 0 it would sort as the nearest. */
  let isAnybodyNew = false
  let isFollowing = false
  const followNewClients = () => {
    if (isFollowing) return
    new ClientHelper().onNewClients(() => {
      isAnybodyNew = true
    })
    isFollowing = true
  }

  const veryIntensiveTask = async (): Promise<void> => {
    if (isMeasuring) return
    followNewClients()
    isAnybodyNew = false
    isMeasuring = true
    const { searchStore } = self.rootStore
    const here = self.myLocation
    searchStore.setStatus("pending")
    try {
      await new ClientsHelper().updateDistances(here).finally(() => {
        isMeasuring = false
      })
      self.updateLastKnowNearByLocation(here)
      await changesShown()
    } finally {
      searchStore.setStatus("done")
    }
  }

  /** The points on the map, and the tags for which they were read. */
  let shown: { question: string; points: Promise<readonly ClientPoint[]>; isOutdated: boolean } | undefined
  const readPoints = (question: string, tags: Parameters<ClientHelper["getClientsOnMap"]>[0]) => {
    const clients = new ClientHelper()
    const reading = { question, points: clients.getClientsOnMap(tags), isOutdated: false }
    clients.onNextChange(() => {
      reading.isOutdated = true
    })
    reading.points.catch(() => {
      if (shown === reading) shown = undefined
    })
    return reading
  }

  return {
    /** Measures the distances to all clients. Does nothing while a measurement is running. */
    veryIntensiveTask,

    /** Measures again where necessary. Call it with every new position. */
    myHeadlessTask() {
      if (!self.showNearByClients || isMeasuring) return
      const moved = ifInsideGeofencing(self.myLocation, self.lastknownNearByLocation, toleranceMeters)
      if (isAnybodyNew || moved.distance >= toleranceMeters) runInBackground(veryIntensiveTask)
    },

    async enabledDisabledNearBy(): Promise<void> {
      const isOn = await new PlansHelper().setNearBy(!self.showNearByClients)
      if (isOn) showToast(translate("mapViewScreen.nearByActivated"), null, 1000, "success")
      else showToast(translate("mapViewScreen.nearBydeactivated"), null, 1000, "info")
      self.updateShowNearByClients(isOn)
      // Clients added while the mode was off have no distance yet. Without a position, the first one starts
      // the measurement.
      if (isOn && self.isLocated) runInBackground(veryIntensiveTask)
    },

    /**
     * The clients as points on a map; undefined while near-by mode is off. If nothing has changed, the answer
     * is the same list object as before.
     */
    async getNearByClientsFromRealm(): Promise<readonly ClientPoint[] | undefined> {
      if (!self.showNearByClients) return undefined
      const tags = self.rootStore.tagStore.clientFilters
      const question = tags.map(({ _id }) => _id).join()
      // Not during a measurement, which changes all distances: the map would be drawn again and again.
      if (shown?.question !== question || (shown.isOutdated && !isMeasuring))
        shown = readPoints(question, tags)
      return shown.points
    },
  }
}
