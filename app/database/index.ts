import { reportError } from "../platform/crash-reporter"
import { openSqlDatabase } from "../platform/sql"
import { openDatabase } from "./engine/database"
import type { Database } from "./engine/types"
import { schemas, schemaVersion } from "./schemas"

/** The one owner of the phone's databases. Everybody reaches it as `DB`; nobody makes another. */
class DatabaseService {
  private realm: Database | undefined
  private opening: Promise<void> | undefined

  /** Opens the local database. The entry waits for it before the first screen is built. */
  open() {
    this.opening ??= this.openLocal()
    return this.opening
  }

  /** The local database, or nothing before it is open. */
  get() {
    return this.realm
  }

  set(database: Database) {
    this.realm = database
  }

  clearAllRealmData() {
    if (!this.realm) throw new Error("The local database is not open")
    this.realm.clear()
  }

  private async openLocal() {
    try {
      const sql = await openSqlDatabase("orvanta")
      this.realm = openDatabase(sql, {
        schemas,
        version: schemaVersion,
        reportError: (error) => reportError("telling of a change in the database", error),
      })
    } catch (error) {
      reportError("opening the local database", error)
    }
  }
}

export const DB = new DatabaseService()
