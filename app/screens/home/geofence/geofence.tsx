import { useEffect } from "react"
import { useStores } from "../../../models"
import { driveLocation } from "../../../models/location-driver/location-driver"

/** Keeps the phone's position up to date while mounted, and the visit that depends on it. */
export const Geofence = () => {
  const stores = useStores()
  useEffect(() => driveLocation(stores), [stores])
  return null
}
