import { types } from "mobx-state-tree"
import { DB } from "../../../database"
import { openDatabase } from "../../../database/engine/database"
import { schemas, schemaVersion } from "../../../database/schemas"
import { openSqlFile } from "../../../platform/sql/testing"
import type { SqlDatabase } from "../../../platform/sql/types"
import { Api } from "../../../services/api"
import { ApiTransport } from "../../../services/api/transport/api-transport"
import { ClientStoreModel } from "../../client-store/client-store"
import { Environment } from "../../environment"
import { NetworkInfoStoreModel } from "../../network-info-store/network-info-store"
import { UnsyncedRequestsStoreModel } from "../../unsynced-requests-store/unsynced-requests-store"
import { SynchronizationStoreModel } from "../synchronization-store"
import { client } from "./deeds"

/** What the phone keeps when the application ends. */
const file = openSqlFile(":memory:")
/** Reads the file independently of the application. */
export const storage = openDatabase(file, { schemas, version: schemaVersion })

/** Ends the application when it restarts itself. */
export const restart = { app: () => {} }

/** Gets the questions of the application, and may press a button or close them. */
export const representative = { isAsked: (_ways: (() => void)[]) => {} }

const nothing = async () => {}

/** The stores that the queue needs. */
const Stores = types.model({
  networkInfoStore: types.optional(NetworkInfoStoreModel, {}),
  synchronizationStore: types.optional(SynchronizationStoreModel, {}),
  unsyncedRequestsStore: types.optional(UnsyncedRequestsStoreModel, {}),
  // What follows an accepted write is not part of the queue.
  setupStore: types.optional(
    types.model({}).actions(() => ({ getAllClients: nothing })),
    {},
  ),
  reminderStore: types.optional(
    types.model({}).actions(() => ({ getClientReminders: nothing })),
    {},
  ),
})

/** The form in which a client is changed, with the client that it is for. */
const ClientForm = types.model({
  clientStore: types.optional(ClientStoreModel, {}),
  mapStore: types.optional(
    types
      .model({})
      .volatile(() => ({ selectedClient: { client_id: client }, updateSelectedClient: async () => {} })),
    {},
  ),
})

/**
 * The application from its start to its end, which may come between any two steps: before or after any change of the
 * file, any request and any answer. After the end, nothing that it still tries has an effect.
 */
export class Run {
  isOver = false
  isImmortal = false
  /** The disk is full. */
  isFull = false
  private end = () => {}
  /** Rejects when the application ends. */
  readonly ending = new Promise<never>((_, reject) => {
    this.end = () => reject(new Error("The application has ended"))
  })
  readonly api = new Api()
  private readonly environment = new Environment(this.api)
  readonly stores = Stores.create({}, this.environment)

  constructor(private stepsToLive: number) {
    this.ending.catch(() => {})
    const mortal: SqlDatabase = {
      ...file,
      run: (sql, values) => this.between(() => file.run(sql, values)),
      all: (sql, values) => {
        this.mustRun()
        return file.all(sql, values)
      },
      transaction: (work) => this.between(() => file.transaction(work)),
    }
    DB.set(openDatabase(mortal, { schemas, version: schemaVersion }))
    ApiTransport.setIsConnected(true)
  }

  clientForm() {
    return ClientForm.create({}, this.environment).clientStore
  }

  /** What the application does about the queue when it starts. */
  start(isOnline: boolean) {
    const { networkInfoStore, synchronizationStore } = this.stores
    if (!isOnline) void networkInfoStore.changeReachability(false)
    synchronizationStore.listenToRealmChanges()
    void synchronizationStore.syncUnsycedRequests()
  }

  /** A step of the application, at which it may end. */
  step() {
    this.mustRun()
    if (this.isImmortal || this.stepsToLive-- > 0) return
    this.stop()
    this.mustRun()
  }

  stop() {
    this.isOver = true
    this.end()
  }

  private between<Result>(work: () => Result) {
    this.step()
    if (this.isFull) throw new Error("The disk is full")
    const result = work()
    this.step()
    return result
  }

  private mustRun() {
    if (this.isOver) throw new Error("The application has ended")
  }
}
