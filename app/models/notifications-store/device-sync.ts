import { DB, mostRenewals } from "../../database"

/**
 * Opens the channel by which the back office tells a representative's phone what changed. Answers whether there is one:
 * a company can do without it. Without network it opens all the same, and connects later.
 */
export const openDeviceSync = async (token: string | null | undefined, userId: string) => {
  // Allow renewals of the sync token again: one that was refused earlier may be granted by now.
  DB.treys = mostRenewals
  await DB.setupRealmSyncCredentials(token)
  await DB.setupRealmSync(userId)
  return isDeviceSyncOpen()
}

export const isDeviceSyncOpen = () => DB.getRealmSync()?.isClosed === false

/** Whether commands can reach this phone now: an open channel may be without a connection for days. */
export const isDeviceSyncConnected = () => DB.getRealmSync()?.isConnected === true

export const closeDeviceSync = () => DB.getRealmSync()?.close()
