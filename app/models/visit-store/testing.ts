import { database } from "../../database/records"
import { StartEndDayTimeHelper } from "../../helpers/start-end-day-time-helper"
import type { Coordinates } from "../../platform/location/types"
import { signedInPhone } from "../../services/api/testing"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

/** A degree of latitude is 111 km. */
export const north = ({ latitude, longitude }: Coordinates, meters: number) => ({
  latitude: latitude + meters / 111_195,
  longitude,
})

/** Starts the working day: without it, no visit can start. */
export const beginDay = () =>
  StartEndDayTimeHelper.updateStartEndOfDayTimeWroking({ open: true, endTime: Date.now() + 36_000_000 })

/** The phone of a signed-in representative during the working day, at the first client's door. */
export const phoneAtClient = async (namespace: string) => {
  const { api } = await signedInPhone(namespace)
  await beginDay()
  /** Creates new stores on the same records, as a restart of the application does. */
  const restart = async () => {
    const stores = createRootStore(new Environment(api))
    await stores.representativeStore.getAndUpdateCurrentRepData()
    await stores.visitStore.getVisitFromRealm()
    stores.synchronizationStore.listenToRealmChanges()
    return stores
  }
  const stores = await restart()
  await stores.representativeStore.getCurrentData()
  await stores.setupStore.getAllClients()

  const client = database().list("Client").at(0)!
  const door = { latitude: client.latitude ?? 0, longitude: client.longitude ?? 0 }
  stores.mapStore.updateMyLocation(door)
  await stores.mapStore._updateSelectedClient(client.client_id)
  return { stores, restart, client, door }
}

/** Changes permissions of the representative. */
export const permit = (
  { representativeStore }: Awaited<ReturnType<typeof phoneAtClient>>["stores"],
  flags: object,
) => {
  const { repData } = representativeStore
  representativeStore.updateRepData({ ...repData, permissions: { ...repData.permissions, ...flags } })
}
