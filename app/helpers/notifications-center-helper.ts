import { DB } from "../database"
import { SyncCollection, syncedDatabase } from "../database/records"
import type { SyncedRecord } from "../platform/device-sync"
import { backgroundCheatSheet } from "../services/server-commands/updaters"

const collection = "crm.notificationsCenter"
/** An import makes the back office say the same thing once for every record. */
const gatheringMs = 300

/** Reloads what the screens show. Called when the records behind it are up to date. */
type Handler = (command: string) => unknown

const waiting = () => new SyncCollection(collection)._getRealmList("executed = false")

/** What this phone has to do for the records, each thing once. Commands that it doesn't know are left alone. */
const tasksOf = (records: readonly SyncedRecord[]) =>
  new Set(
    records.flatMap(({ command, executed }) =>
      !executed && typeof command === "string" && Object.hasOwn(backgroundCheatSheet, command) ? command : [],
    ),
  )

/** Does for all waiting commands of a kind what one of them asks. Answers false when none waits any more. */
const execute = async (command: string) => {
  const same = (await waiting()).filter((record) => record.command === command)
  if (same.length === 0) return false
  await backgroundCheatSheet[command]?.()
  // Only these: one that came meanwhile may tell of something that wasn't fetched yet.
  for (const { _id } of same) await NotificationsCenterHelper.markAsExecuted(_id)
  return true
}

/**
 * The commands by which the back office tells a representative's phone that data changed. One that fails goes on
 * waiting by itself, until the phone connects or starts the next time.
 */
export const NotificationsCenterHelper = {
  getAllNotifications: () => new SyncCollection(collection)._getRealmList(),

  /** Marks what waits as done. For a phone that has fetched everything just now. */
  async executeNotifications() {
    for (const { _id } of await waiting()) await this.markAsExecuted(_id)
  },

  async markAsExecuted(_id: string) {
    DB.getRealmSync()?.set(collection, _id, "executed", true)
  },

  /** Executes what came while the application was closed. */
  async executeAllNotifications(handler: Handler) {
    for (const command of tasksOf(await waiting())) {
      if (await execute(command).catch(() => false)) void handler(command)
    }
  },

  /** Executes what comes from now on, and what came since the start. */
  listenToNotificationsChanges(handler: Handler) {
    const synced = syncedDatabase()
    const gathering = new Set<string>()
    const lastOfKind = new Map<string, Promise<void>>()

    const executeNext = async (command: string, before?: Promise<void>) => {
      gathering.add(command)
      await new Promise((resolve) => setTimeout(resolve, gatheringMs))
      await before
      gathering.delete(command)
      // What waits now may be for the next account.
      if (synced.isClosed) return
      try {
        if (await execute(command)) await handler(command)
      } catch {
        // It goes on waiting, and keeps no other from being executed.
      }
    }
    const take = (records: readonly SyncedRecord[]) => {
      for (const command of tasksOf(records)) {
        if (!gathering.has(command)) lastOfKind.set(command, executeNext(command, lastOfKind.get(command)))
      }
    }
    synced.onChange(collection, take)
    take(synced.list(collection))
  },
}
