import { type Instance, types } from "mobx-state-tree"
import type { SelectedClient } from "../../helpers/client-helper"
import type { Coordinates } from "../../platform/location/types"
import { setters } from "../extensions/setters"
import type { LocationState } from "../preferences-store/location-state"
import { storeModel } from "../store-model"

/** Means "no position": for the phone before its first one, and for a client without one. */
export const nowhere: Coordinates = { latitude: 0, longitude: 0 }
/** Positions in a town are too rough for a smaller geofence. */
export const smallestRadius = 200

const place = types.frozen<Coordinates>(nowhere)

/** Where the phone is, and with which client the representative works. */
export const MapState = storeModel("MapStore")
  .props({
    myLocation: place,
    /** In metres. */
    myLocationAccuracy: 0,
    locationServices: types.frozen<LocationState>("LOCATION_ON"),

    selectedClient: types.frozen<SelectedClient | null>(null),
    /** Where the selected client's geofence lies, and how far it reaches in metres. */
    clientLocation: place,
    clientGeoFenceRadius: smallestRadius,
    /** The phone is inside the client's geofence. */
    gettingGeofenceState: false,
    /** "in_visit", or empty. */
    visitStatus: "",

    todayJourneyClients: types.frozen<readonly object[]>([]),
    nearbyClients: types.frozen<readonly object[]>([]),
    fetchingNearbyClients: false,
    /** Lists of clients begin with the nearest. */
    showNearByClients: false,
    /** Where the distances of all clients were last measured from. */
    lastknownNearByLocation: place,
    /** The representative has been through the setup screen. True until the stored value is read. */
    setup: true,
  })
  .views((self) => ({
    /** The phone has had its first position. */
    get isLocated() {
      return self.myLocation.latitude !== 0
    },
  }))
  .actions((self) => ({
    ...setters(self, {
      updateMyLocation: "myLocation",
      updateMyLocationAccuracy: "myLocationAccuracy",
      updateLocationServices: "locationServices",
      updateSelectedClientData: "selectedClient",
      updateClientLocation: "clientLocation",
      updateClientGeoFenceRadius: "clientGeoFenceRadius",
      setGettingGeofenceState: "gettingGeofenceState",
      updateVisitStatus: "visitStatus",
      updateTodayJourneyClients: "todayJourneyClients",
      updateNearbyClients: "nearbyClients",
      updateShowNearByClients: "showNearByClients",
      updateLastKnowNearByLocation: "lastknownNearByLocation",
      updateSetup: "setup",
    }),
    /** Deselects the client. The geofence stays: a running visit may need it. */
    resetStore() {
      self.clientLocation = nowhere
      self.clientGeoFenceRadius = smallestRadius
      self.selectedClient = null
    },
  }))
export type MapState = Instance<typeof MapState>
