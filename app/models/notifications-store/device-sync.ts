import { DB } from "../../database"

/**
 * Opens the channel by which the back office tells a representative's phone what changed. Answers whether there is one:
 * a company can do without it. Without network it opens all the same, and connects later.
 */
export const openDeviceSync = async (token: string | null | undefined, userId: string) => {
  await DB.setupRealmSyncCredentials(token)
  await DB.setupRealmSync(userId)
  return DB.getRealmSync()?.isClosed === false
}

export const closeDeviceSync = () => DB.getRealmSync()?.close()
