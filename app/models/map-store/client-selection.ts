import { when } from "mobx"
import { ClientHelper, type SelectedClient } from "../../helpers/client-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import { reportError } from "../../platform/crash-reporter"
import { location } from "../../platform/location"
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
  /** His id while he is still being read, or "" for the one who is being visited. */
  let coming: string | undefined
  const load = async (clientId: string, turn = ++latest) => {
    if (turn === latest) coming = clientId
    const client = await new ClientHelper().selectClient(clientId)
    const before = self.selectedClient
    // Only the back office knows when he was visited last: the same client, selected anew, keeps that date.
    const lastVisitDate = before?.client_id === clientId ? before.lastVisitDate : undefined
    if (turn !== latest) return client
    coming = undefined
    self.updateSelectedClientData({ ...client, lastVisitDate })
    self.updateClientLocation({ latitude: client.latitude ?? 0, longitude: client.longitude ?? 0 })
    self.updateClientGeoFenceRadius(radius())
    return client
  }

  const radius = () => Math.max(self.rootStore.settingsStore.radius, smallestRadius)

  const addGeofence = async (place = self.clientLocation) => {
    try {
      await location.addGeofence({ ...place, radiusMeters: radius() })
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

  /** Whether the phone is with the selected client, by its newest position. */
  const lookWhetherInside = () => {
    const { clientLocation, clientGeoFenceRadius, myLocation } = self
    const { isInsideGeofencing } = ifInsideGeofencing(myLocation, clientLocation, clientGeoFenceRadius)
    self.setGettingGeofenceState(isInsideGeofencing)
  }

  /** Goes to the client, or to the one who is being visited. */
  const goTo = async (clientId?: string | null): Promise<void> => {
    const turn = ++latest
    coming = clientId ?? ""
    const { representativeStore, visitStore } = self.rootStore
    const visited = await visitedClient()
    const client = await load(clientId || visited || "", turn)
    // Somebody else may be selected meanwhile, or nobody.
    const isSelected = () => self.selectedClient?.client_id === client.client_id
    if (!isSelected()) return
    // A running visit keeps its route and its geofence, whoever is looked at.
    const isVisitElsewhere = async () => ![undefined, client.client_id].includes(await visitedClient())
    if (await isVisitElsewhere()) return

    // Without a visit, the geofence in force is that of the client before.
    if (!visited) await location.removeGeofence().catch((error) => reportError("removing a geofence", error))
    await visitStore.setActiveRoute(client.client_id)
    if (!isSelected() || (await isVisitElsewhere())) return
    const endsVisits = representativeStore.repData.permissions?.autoCloseVisitWhenOutOfGeofence
    if (client.location_verified || endsVisits) await addGeofence()
    // By where the phone is now: who has just arrived couldn't begin his visit.
    if (isSelected()) lookWhetherInside()
    // When the application starts, nobody knows yet where the phone is.
    if (!self.isLocated) void when(() => self.isLocated).then(() => isSelected() && lookWhetherInside())
  }

  return {
    lookWhetherInside,

    /** Round the selected client, or another place. Answers the device's refusal in place of failing. */
    addGeofence,

    /** Only shows the client, or shows him anew. */
    async updateSelectedClient(clientId: string): Promise<void> {
      const before = self.selectedClient
      await load(clientId)
      const now = self.selectedClient
      const isSame = before?.client_id === now?.client_id
      // His place was put right: the geofence is still where he was thought to be.
      if (isSame && (before?.latitude !== now?.latitude || before?.longitude !== now?.longitude))
        await goTo(now?.client_id)
    },

    _updateSelectedClient: goTo,

    /** Goes back to a client with whom a screen has worked before: at once, so that nothing there is done for another one. */
    returnToClient(client: SelectedClient) {
      const isSelected = self.selectedClient?.client_id === client.client_id
      // The screen above may have been about him, too, and has gone back to the visited one as it closed.
      if (isSelected && [undefined, client.client_id].includes(coming)) return
      if (!isSelected) self.updateSelectedClientData(client)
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
