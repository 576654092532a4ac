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

/** Without a running day, no visit begins. */
export const beginDay = () =>
  StartEndDayTimeHelper.updateStartEndOfDayTimeWroking({ open: true, endTime: Date.now() + 36_000_000 })

/** The phone of a representative with all that his company gives him, during his day, at the door of his first client. */
export const phoneAtClient = async (namespace: string) => {
  const { api } = await signedInPhone(namespace)
  await beginDay()
  /** What a start of the application finds on the phone. */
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

/** What one of the representative's permissions would change. */
export const permit = (
  { representativeStore }: Awaited<ReturnType<typeof phoneAtClient>>["stores"],
  flags: object,
) => {
  const { repData } = representativeStore
  representativeStore.updateRepData({ ...repData, permissions: { ...repData.permissions, ...flags } })
}
