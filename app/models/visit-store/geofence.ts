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
  // Only a place that somebody has confirmed can tell that the phone is elsewhere.
  if (!location_verified || !settingsStore.isGeofencingEnabled || !isTied) return true
  const place = { latitude: latitude ?? 0, longitude: longitude ?? 0 }
  const { isInsideGeofencing } = ifInsideGeofencing(mapStore.myLocation, place, settingsStore.radius)
  mapStore.setGettingGeofenceState(isInsideGeofencing)
  return isInsideGeofencing
}

/** Before the phone has found its own place, nobody can tell that it is elsewhere. */
export const whyNotHere = ({ mapStore }: RootStore, refusal: TxKey): TxKey =>
  mapStore.isLocated ? refusal : "mapViewScreen.findingPosition"
