import { useEffect } from "react"
import { useStores } from "../../../models"
import { driveLocation } from "../../../models/location-driver/location-driver"

/** Keeps the phone's position, and the visit that hangs on it, up to date for as long as it is mounted. */
export const Geofence = () => {
  const stores = useStores()
  useEffect(() => driveLocation(stores), [stores])
  return null
}
