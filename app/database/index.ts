import { env } from "../env"
import { reportError } from "../platform/crash-reporter"
import { RefusedError, type SyncApp, SyncedDatabase, SyncUser } from "../platform/device-sync"
import { openSqlDatabase } from "../platform/sql"
import { KeyNotFoundError } from "../platform/sql/types"
import { storage } from "../platform/storage"
import { isRecent } from "../utils/recent"
import { isStorageFull } from "../utils/storage-full"
import { NewerFileError } from "./engine/stored-schema"
import type { Database } from "./engine/types"
import { keptPassword } from "./kept-password"
import { BusyError, login, SignInRefusedError } from "./login"
import { openRecords } from "./migration"

/** The storage key for the name of the database that `startAfresh` has opened. */
const fileNameKey = "database"

/** How many refused sync tokens may be renewed each time the device sync is opened. */
export const mostRenewals = 4

/** The phone has a local database, but it can't be opened. */
export class ClosedRecordsError extends Error {
  /**
   * "locked": the phone doesn't give the database's key. "newer": a newer version of the application wrote
   * the database. "full": the phone's storage is full. "unreadable": anything else.
   */
  readonly reason: "locked" | "newer" | "full" | "unreadable"

  constructor(cause: unknown) {
    super(cause instanceof Error ? cause.message : String(cause), { cause })
    this.reason =
      cause instanceof KeyNotFoundError
        ? "locked"
        : cause instanceof NewerFileError
          ? "newer"
          : isStorageFull(`${cause}`)
            ? "full"
            : "unreadable"
  }
}

/** Owns the phone's databases. `DB` is the only instance. */
class DatabaseService {
  /** The local database, once it is open. */
  realm: Database | undefined
  /** The database that is synced with the back office, while a representative is signed in to it. */
  realmSync: SyncedDatabase | undefined
  /** How the application identifies itself to the device sync. */
  app: SyncApp | undefined
  /** The user who is signed in to the device sync, or will be as soon as there is a network. */
  user: SyncUser | undefined
  /** How many refused sync tokens may still be renewed. */
  treys = mostRenewals
  /**
   * How long to wait after a sign-in that a busy back office couldn't handle: if all phones tried again at
   * once, it would stay busy.
   */
  renewalPauseMs = 120_000
  private renewalFailedAt = 0
  private opening: Promise<void> | undefined

  /**
   * Opens the local database, once. The application waits for it before it builds the first screen. Fails
   * with a `ClosedRecordsError`; the next call then tries again.
   */
  open(name?: string) {
    this.opening ??= this.openLocal(name).catch((error) => {
      this.opening = undefined
      reportError("opening the local database", error)
      throw new ClosedRecordsError(error)
    })
    return this.opening
  }

  /**
   * Opens a new, empty database in place of one that can't be opened. The old one and its key stay on the
   * phone, and in use until the new one is open.
   */
  startAfresh() {
    return this.open(`orvanta.${Date.now()}`)
  }

  /** Whether an earlier database that couldn't be opened is still on the phone. */
  async hasRecordsAside() {
    return (await storage.read(fileNameKey)) !== null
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

  /** Without `DEVICE_SYNC_URL` there is no device sync. */
  initApp() {
    if (env.DEVICE_SYNC_URL) this.app ??= { id: env.APP_ID, name: env.APP_NAME, version: "0" }
  }

  /** Signs the representative in to the device sync. A refused token is renewed. Failures aren't reported. */
  async setupRealmSyncCredentials(token?: string | null) {
    if (!this.app) return
    // The caller has a new token because the former sign-in is no longer valid.
    this.user = undefined
    const user = new SyncUser(this.app, token ?? "", (wasGoodBefore) => this.renewSyncToken(wasGoodBefore))
    try {
      await user.connect()
    } catch (error) {
      if (error instanceof RefusedError) return
      // There is no network. The synced database signs in when the network is back.
    }
    this.user = user
  }

  /** Opens the representative's own part of the synced data. Does nothing without a signed-in `user`. */
  async setupRealmSync(userId: string) {
    if (!/^[0-9a-f]{24}$/i.test(userId)) throw new Error(`"${userId}" is not the id of a representative`)
    if (this.user) {
      const synced = new SyncedDatabase(this.user, userId.toLowerCase(), ["crm.notificationsCenter"])
      await synced.connect()
      if (!synced.isClosed) this.realmSync = synced
    }
    return true
  }

  /**
   * Signs the stored account in again and returns its new sync token, or undefined when the back office
   * refuses the account. Fails when the back office can't be reached.
   */
  async _fetchNewRealmSyncToken() {
    const account = () => this.realm?.list("User")[0]
    const { _id, namespace, user_name, current_username } = account() ?? {}
    const password = await keptPassword.read()
    if (!namespace || !user_name || !password) return undefined
    // The back office may have changed the representative's user name.
    for (const name of new Set([user_name, current_username || user_name])) {
      try {
        const { login: renewed } = await login(namespace, name, password)
        // The representative may have signed out meanwhile.
        if (account()?.user_name !== user_name) return undefined
        this.realm?.save("User", {
          _id,
          realm_token: renewed.realm_token,
          access_token: renewed.accessToken,
          refresh_token: renewed.refreshToken,
        })
        return renewed.realm_token
      } catch (error) {
        if (!(error instanceof SignInRefusedError)) throw error
      }
    }
    return undefined
  }

  /** Renewing an expired token doesn't count, or a long working week would use up all renewals. */
  private async renewSyncToken(wasGoodBefore: boolean) {
    if (!wasGoodBefore && this.treys === 0) return undefined
    if (isRecent(this.renewalFailedAt, this.renewalPauseMs))
      throw new Error("The back office was too busy for a sign-in just now")
    const token = await this._fetchNewRealmSyncToken().catch((error) => {
      if (error instanceof BusyError) this.renewalFailedAt = Date.now()
      throw error
    })
    // A password that was refused once is refused again: only a new sign-in helps.
    if (token === undefined) this.treys = 0
    // Count only here: without a network nothing was renewed.
    else if (!wasGoodBefore) this.treys--
    return token
  }

  /** Deletes every record of the local database. */
  clearAllRealmData() {
    if (!this.realm) throw new Error("The local database is not open")
    this.realm.clear()
  }

  /** Closes both databases at the end of a session. The callers restart the application right after. */
  async removeAllListener() {
    try {
      if (this.realmSync && !this.realmSync.isClosed) {
        this.realm?.removeAllListeners()
        this.user = undefined
        this.realmSync.removeAllListeners()
        this.realmSync.close()
        this.realm?.close()
      }
    } catch (error) {
      reportError("closing the databases", error)
    }
    return true
  }

  /** With `newName`, opens a new database and uses it from now on. */
  private async openLocal(newName?: string) {
    const file = await openSqlDatabase(newName ?? (await storage.read(fileNameKey)) ?? "orvanta")
    try {
      const records = await openRecords(file, (error) =>
        reportError("telling of a change in the database", error),
      )
      if (newName) {
        await storage.remove("login")
        await storage.write(fileNameKey, newName)
      }
      this.realm = records
    } catch (error) {
      file.close()
      throw error
    }
  }
}

export const DB = new DatabaseService()
