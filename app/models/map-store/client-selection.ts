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

/** Selects the client with whom the representative works, and sets the geofence around that client. */
export const clientSelection = (self: MapState) => {
  /** The number of the last selection. Only that one counts, even if an earlier one takes longer to load. */
  let latest = 0
  /** The id of the client who is being loaded, "" for the visited one. */
  let coming: string | undefined
  const load = async (clientId: string, turn = ++latest) => {
    if (turn === latest) coming = clientId
    const client = await new ClientHelper().selectClient(clientId)
    const before = self.selectedClient
    // The records don't contain the date of the last visit: if the same client is loaded again, keep it.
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

  /** Checks whether the newest position is inside the selected client's geofence. */
  const lookWhetherInside = () => {
    const { clientLocation, clientGeoFenceRadius, myLocation } = self
    const { isInsideGeofencing } = ifInsideGeofencing(myLocation, clientLocation, clientGeoFenceRadius)
    self.setGettingGeofenceState(isInsideGeofencing)
  }

  /** Selects the client, or the visited one, and sets the route and the geofence. */
  const goTo = async (clientId?: string | null): Promise<void> => {
    const turn = ++latest
    coming = clientId ?? ""
    const { representativeStore, visitStore } = self.rootStore
    const visited = await visitedClient()
    const client = await load(clientId || visited || "", turn)
    // Another client may be selected meanwhile, or none.
    const isSelected = () => self.selectedClient?.client_id === client.client_id
    if (!isSelected()) return
    // A running visit at another client keeps its route and its geofence.
    const isVisitElsewhere = async () => ![undefined, client.client_id].includes(await visitedClient())
    if (await isVisitElsewhere()) return

    // Without a visit, the geofence is still that of the client selected before.
    if (!visited) await location.removeGeofence().catch((error) => reportError("removing a geofence", error))
    await visitStore.setActiveRoute(client.client_id)
    if (!isSelected() || (await isVisitElsewhere())) return
    const endsVisits = representativeStore.repData.permissions?.autoCloseVisitWhenOutOfGeofence
    if (client.location_verified || endsVisits) await addGeofence()
    // Use the present position: a representative who has just arrived couldn't start the visit otherwise.
    if (isSelected()) lookWhetherInside()
    // Right after the start of the application there is no position yet: check again once there is one.
    if (!self.isLocated) void when(() => self.isLocated).then(() => isSelected() && lookWhetherInside())
  }

  return {
    lookWhetherInside,

    /** Sets the geofence around the selected client, or another place. Answers an error, doesn't throw it. */
    addGeofence,

    /** Selects the client, or loads the selected one again, without changing the route and the geofence. */
    async updateSelectedClient(clientId: string): Promise<void> {
      const before = self.selectedClient
      await load(clientId)
      const now = self.selectedClient
      const isSame = before?.client_id === now?.client_id
      // The client's position was corrected: move the geofence there.
      if (isSame && (before?.latitude !== now?.latitude || before?.longitude !== now?.longitude))
        await goTo(now?.client_id)
    },

    _updateSelectedClient: goTo,

    /**
     * Selects the client of a screen that shows again. This happens at once, so that nothing on that screen
     * is done for another client.
     */
    returnToClient(client: SelectedClient) {
      const isSelected = self.selectedClient?.client_id === client.client_id
      // If another client is being loaded, go on: a closing screen may be selecting the visited one.
      if (isSelected && [undefined, client.client_id].includes(coming)) return
      if (!isSelected) self.updateSelectedClientData(client)
      void reporting("returning to a client", () => goTo(client.client_id))
    },

    addLastVisitDateToSelectedClient,

    /** Asks the back office. Without an answer the date stays unknown, which isn't "NEVER". */
    async updateLastVisit(clientId: string): Promise<void> {
      try {
        const answer = await self.environment.api.getClientLastVisitDate(clientId)
        // Another client may be selected by now.
        if (answer.kind === "ok" && self.selectedClient?.client_id === clientId)
          addLastVisitDateToSelectedClient(answer.lastVisitDate)
      } catch {
        self.setStatus("error")
      }
    },
  }
}
