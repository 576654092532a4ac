import { reportError } from "../platform/crash-reporter"
import { openSqlDatabase } from "../platform/sql"
import type { Database } from "./engine/types"
import { openRecords } from "./migration"

/** The one owner of the phone's databases. Everybody reaches it as `DB`; nobody makes another. */
class DatabaseService {
  /** The local database, once it is open. */
  realm: Database | undefined
  /** The database that the back office keeps in step, while a representative is signed in to it. */
  realmSync: Pick<Database, "isClosed" | "removeAllListeners" | "close"> | undefined
  private opening: Promise<void> | undefined

  /** Opens the local database, once. The entry waits for it before it builds the first screen. */
  open() {
    this.opening ??= this.openLocal()
    return this.opening
  }

  get() {
    return this.realm
  }

  set(database: Database) {
    this.realm = database
  }

  getRealmSync() {
    return this.realmSync
  }

  /** Deletes every record of the local database. */
  clearAllRealmData() {
    if (!this.realm) throw new Error("The local database is not open")
    this.realm.clear()
  }

  /** The end of a signed-in process: closes both databases. Its callers restart the application right after. */
  async removeAllListener() {
    try {
      if (this.realmSync && !this.realmSync.isClosed) {
        this.realm?.removeAllListeners()
        this.realmSync.removeAllListeners()
        this.realmSync.close()
        this.realm?.close()
      }
    } catch (error) {
      reportError("closing the databases", error)
    }
    return true
  }

  private async openLocal() {
    try {
      this.realm = await openRecords(await openSqlDatabase("orvanta"), (error) =>
        reportError("telling of a change in the database", error),
      )
    } catch (error) {
      // Without it, every data class answers that nothing is there. Somebody has to learn why.
      reportError("opening the local database", error)
    }
  }
}

export const DB = new DatabaseService()
