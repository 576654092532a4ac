import type { SelectedClient } from "../../helpers/client-helper"
import type { TxKey } from "../../i18n"
import { ifInsideGeofencing } from "../../utils/location"
import type { RootStore } from "../root-store/root-store"

type Place = Pick<SelectedClient, "latitude" | "longitude" | "location_verified">

/** Whether a visit to the client may start or end where the phone is. */
export const isAllowedHere = (
  { mapStore, settingsStore }: RootStore,
  { latitude, longitude, location_verified }: Place,
  isTied: boolean,
): boolean => {
  // The client's position may be wrong until it is confirmed: it must not prevent a visit.
  if (!location_verified || !settingsStore.isGeofencingEnabled || !isTied) return true
  const place = { latitude: latitude ?? 0, longitude: longitude ?? 0 }
  const { isInsideGeofencing } = ifInsideGeofencing(mapStore.myLocation, place, settingsStore.radius)
  mapStore.setGettingGeofenceState(isInsideGeofencing)
  return isInsideGeofencing
}

/** The message for a refused visit: the given one, or that the phone is still looking for its position. */
export const whyNotHere = ({ mapStore }: RootStore, refusal: TxKey): TxKey =>
  mapStore.isLocated ? refusal : "mapViewScreen.findingPosition"
