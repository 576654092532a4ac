import { env } from "../../env"
import { Connection, RefusedError, type SyncedRecord } from "./connection"

export { RefusedError, type SyncedRecord }

/** How the application names itself to the service. */
export type SyncApp = { readonly id: string; readonly name: string; readonly version: string }

/** Fetches another token in place of a refused one; undefined when there is none. Fails without a network. */
export type RenewToken = (wasGoodBefore: boolean) => Promise<string | undefined>

/** The user whose records are synced. Each new connection signs in again. */
export class SyncUser {
  private connection: Connection | undefined
  private wasGoodBefore = false

  constructor(
    private readonly app: SyncApp,
    private token: string,
    private readonly renewToken: RenewToken,
  ) {}

  /** A signed-in connection. Fails with a `RefusedError` only when no token is accepted. */
  async connect() {
    if (this.connection?.isOpen) return this.connection
    const connection = new Connection(env.DEVICE_SYNC_URL)
    this.connection = connection
    try {
      await connection.opened
      await this.signIn(connection)
      return connection
    } catch (error) {
      connection.close()
      throw error
    }
  }

  close() {
    this.connection?.close()
  }

  private async signIn(connection: Connection): Promise<void> {
    try {
      await connection.ask("signIn", { token: this.token, app: this.app })
      this.wasGoodBefore = true
    } catch (error) {
      const token = error instanceof RefusedError ? await this.renewToken(this.wasGoodBefore) : undefined
      if (token === undefined) throw error
      this.token = token
      this.wasGoodBefore = false
      await this.signIn(connection)
    }
  }
}

type Change = { collection: string; _id: string; field: string; value: unknown }
type Listener = (records: readonly SyncedRecord[]) => void

const longestPauseMs = 15_000

/**
 * The user's own records at the service, with a copy in memory. It reconnects by itself: without a network,
 * reads come from the copy; after a reconnect, the listeners get all records again.
 */
export class SyncedDatabase {
  isClosed = false
  private readonly collections: Map<string, Map<string, SyncedRecord>>
  private readonly listeners = new Map<Listener, string>()
  /** What the service hasn't confirmed yet. */
  private readonly unsent = new Set<Change>()
  private connection: Connection | undefined
  private failures = 0
  private retry: ReturnType<typeof setTimeout> | undefined

  constructor(
    private readonly user: SyncUser,
    private readonly partition: string,
    collections: readonly string[],
  ) {
    this.collections = new Map(collections.map((name) => [name, new Map()]))
  }

  /** Whether changes at the service reach us now. */
  get isConnected() {
    return !this.isClosed && this.connection?.isOpen === true
  }

  /** Resolves when the records are here or another attempt is planned. A refusal closes the database. */
  async connect() {
    try {
      const connection = await this.user.connect()
      await this.follow(connection)
      this.failures = 0
      void connection.ended.then(() => this.connectLater())
    } catch (error) {
      if (error instanceof RefusedError) this.close()
      else this.connectLater()
    }
  }

  list(collection: string) {
    return [...this.recordsOf(collection).values()]
  }

  get(collection: string, _id: string) {
    return this.recordsOf(collection).get(_id)
  }

  /** Changes a field here at once, and at the service as soon as it can be reached. */
  set(collection: string, _id: string, field: string, value: unknown) {
    const record = this.get(collection, _id)
    if (!record) return
    this.recordsOf(collection).set(_id, { ...record, [field]: value })
    const change = { collection, _id, field, value }
    this.unsent.add(change)
    void this.send(change)
  }

  /** Calls the listener with the new and changed records of a collection. */
  onChange(collection: string, listener: Listener) {
    this.listeners.set(listener, collection)
  }

  removeAllListeners() {
    this.listeners.clear()
  }

  close() {
    this.isClosed = true
    clearTimeout(this.retry)
    this.user.close()
  }

  private recordsOf(collection: string) {
    const records = this.collections.get(collection)
    if (!records) throw new Error(`There is no synced collection "${collection}"`)
    return records
  }

  private async follow(connection: Connection) {
    this.connection = connection
    connection.onChange = (collection, records) => this.take(collection, records)
    await connection.ask("open", { partition: this.partition })
    // Send the changes made without a network first: otherwise the service would answer with the old values.
    for (const change of this.unsent) await this.send(change)
    for (const [collection, records] of this.collections) {
      await connection.ask("watch", { collection }, (received) => {
        records.clear()
        this.take(collection, received)
      })
    }
  }

  private take(collection: string, received: readonly SyncedRecord[]) {
    const records = this.recordsOf(collection)
    for (const record of received) records.set(record._id, record)
    for (const [listener, watched] of this.listeners) if (watched === collection) listener(received)
  }

  private async send(change: Change) {
    const isSettled = await this.connection?.ask("set", change).then(
      () => true,
      (error) => error instanceof RefusedError,
    )
    if (isSettled) this.unsent.delete(change)
  }

  private connectLater() {
    if (this.isClosed) return
    // A random pause, so that after an outage of the service not all phones reconnect at once.
    const pause = Math.random() * Math.min(longestPauseMs, 1000 * 2 ** this.failures++)
    this.retry = setTimeout(() => void this.connect(), pause)
  }
}
