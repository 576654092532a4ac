import { when } from "mobx"
import { ClientHelper, type SelectedClient } from "../../helpers/client-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import { reportError } from "../../platform/crash-reporter"
import { location } from "../../platform/location"
import type { Coordinates } from "../../platform/location/types"
import { getFormattedDate } from "../../utils/dates"
import { reporting } from "../../utils/failures"
import { ifInsideGeofencing } from "../../utils/location"
import { type MapState, smallestRadius } from "./map-state"

const visitedClient = async () =>
  (await new VisitHelper().getCurrentVisitAsPureObject())?.visit_client.client_id

/** The client with whom the representative works, and the geofence round him. */
export const clientSelection = (self: MapState) => {
  /** Whoever is selected last counts, also when an earlier one takes longer. */
  let latest = 0
  const load = async (clientId: string, turn = ++latest) => {
    const client = await new ClientHelper().selectClient(clientId)
    const before = self.selectedClient
    // Shown anew, he keeps what only the back office could tell.
    const lastVisitDate = before?.client_id === clientId ? before.lastVisitDate : undefined
    if (turn !== latest) return client
    self.updateSelectedClientData({ ...client, lastVisitDate })
    self.updateClientLocation({ latitude: client.latitude ?? 0, longitude: client.longitude ?? 0 })
    self.updateClientGeoFenceRadius(Math.max(self.rootStore.settingsStore.radius, smallestRadius))
    return client
  }

  const addGeofence = async () => {
    try {
      await location.addGeofence({ ...self.clientLocation, radiusMeters: self.clientGeoFenceRadius })
    } catch (error) {
      return error
    }
  }

  /** Takes milliseconds, or -1 for a client who was never visited. */
  const addLastVisitDateToSelectedClient = (time: number) => {
    if (!self.selectedClient) return
    const lastVisitDate = time === -1 ? "NEVER" : getFormattedDate(time, "YYYY-MM-DD")
    self.updateSelectedClientData({ ...self.selectedClient, lastVisitDate })
  }

  /** Goes to the client, or to the one who is being visited. */
  const goTo = async (clientId?: string | null): Promise<void> => {
    const turn = ++latest
    const here = self.myLocation
    const { representativeStore, visitStore } = self.rootStore
    const visited = await visitedClient()
    const client = await load(clientId || visited || "", turn)
    // Somebody else may be selected meanwhile, or nobody.
    const isSelected = () => self.selectedClient?.client_id === client.client_id
    if (!isSelected()) return
    // A running visit keeps its route and its geofence, whoever is looked at.
    if (visited && visited !== client.client_id) return

    // Without a visit, the geofence in force is that of the client before.
    if (!visited) await location.removeGeofence().catch((error) => reportError("removing a geofence", error))
    await visitStore.setActiveRoute(client.client_id)
    if (!isSelected()) return
    const endsVisits = representativeStore.repData.permissions?.autoCloseVisitWhenOutOfGeofence
    if (client.location_verified || endsVisits) await addGeofence()
    const lookWhetherInside = (place: Coordinates) => {
      const { clientLocation, clientGeoFenceRadius } = self
      const { isInsideGeofencing } = ifInsideGeofencing(place, clientLocation, clientGeoFenceRadius)
      if (isSelected()) self.setGettingGeofenceState(isInsideGeofencing)
    }
    lookWhetherInside(here)
    // When the application starts, nobody knows yet where the phone is.
    if (!here.latitude) void when(() => self.isLocated).then(() => lookWhetherInside(self.myLocation))
  }

  return {
    /** Answers the device's refusal in place of failing. */
    addGeofence,

    /** Only shows the client, or shows him anew. */
    async updateSelectedClient(clientId: string): Promise<void> {
      await load(clientId)
    },

    _updateSelectedClient: goTo,

    /** Goes back to a client with whom a screen has worked before: at once, so that nothing there is done for another one. */
    returnToClient(client: SelectedClient) {
      if (self.selectedClient?.client_id === client.client_id) return
      self.updateSelectedClientData(client)
      void reporting("returning to a client", () => goTo(client.client_id))
    },

    addLastVisitDateToSelectedClient,

    /** Asks the back office. Without an answer nothing is known, which isn't "never". */
    async updateLastVisit(clientId: string): Promise<void> {
      try {
        const answer = await self.environment.api.getClientLastVisitDate(clientId)
        // Somebody else may be selected by now.
        if (answer.kind === "ok" && self.selectedClient?.client_id === clientId)
          addLastVisitDateToSelectedClient(answer.lastVisitDate)
      } catch {
        self.setStatus("error")
      }
    },
  }
}
