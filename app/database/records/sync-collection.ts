import type { SyncedRecord } from "../../platform/device-sync"
import { DB } from ".."

const queries = {
  "": () => true,
  "executed = false": ({ executed }: SyncedRecord) => !executed,
}

/** The synced database. Fails before a representative has signed in to it. */
export const syncedDatabase = () => {
  const synced = DB.getRealmSync()
  if (!synced || synced.isClosed) throw new Error("The device sync is not open")
  return synced
}

/**
 * A collection that is synced with the back office. Returns plain copies: change records through
 * `syncedDatabase()`.
 */
export class SyncCollection {
  constructor(private readonly name: string) {}

  async _getRealmList(query: keyof typeof queries = "") {
    return syncedDatabase().list(this.name).filter(queries[query])
  }

  async _getRealmObject(id: string) {
    return syncedDatabase().get(this.name, id)
  }
}
