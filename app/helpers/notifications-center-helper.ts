import { DB } from "../database"
import { SyncCollection, syncedDatabase } from "../database/records"
import type { SyncedDatabase, SyncedRecord } from "../platform/device-sync"
import { backgroundCheatSheet, isFetchedByStores } from "../services/server-commands/updaters"

const collection = "crm.notificationsCenter"
/** An import makes the back office say the same thing once for every record. */
const gatheringMs = 300
const minuteMs = 60_000
/** So many minutes pass at most until a failed command is tried again. */
const longestPause = 10

/**
 * Reloads what the screens show. Answers whether all of it came, where it fetches the records itself. People have been told of
 * the first failure (`isAgain`).
 */
type Handler = (command: string, isAgain: boolean) => Promise<boolean>

const waiting = () => new SyncCollection(collection)._getRealmList("executed = false")

/** What this phone has to do for the records, each thing once. Commands that it doesn't know are left alone. */
const tasksOf = (records: readonly SyncedRecord[]) =>
  new Set(
    records.flatMap(({ command, executed }) =>
      !executed && typeof command === "string" && Object.hasOwn(backgroundCheatSheet, command) ? command : [],
    ),
  )

/** Does for all waiting commands of a kind what one of them asks. Answers false where they go on waiting. */
const execute = async (command: string, handler: Handler, isAgain: boolean) => {
  const same = (await waiting()).filter((record) => record.command === command)
  if (same.length === 0) return true
  await backgroundCheatSheet[command]?.()
  const shown = handler(command, isAgain)
  if (isFetchedByStores(command) && !(await shown)) return false
  // Only these: one that came meanwhile may tell of something that wasn't fetched yet.
  for (const { _id } of same) await NotificationsCenterHelper.markAsExecuted(_id)
  await shown
  return true
}

type Work = { last?: Promise<void>; failures: number; retry?: ReturnType<typeof setTimeout> }
/** The last of each kind, so that no two of one run at once. */
const runningOn = new WeakMap<SyncedDatabase, Map<string, Work>>()

/**
 * One that fails keeps no other from being executed. It is tried again, ever later: the channel tells of it only once, and
 * while it holds for hours, nobody may sell at the prices of before.
 */
const executeNext = (command: string, handler: Handler, gathered?: Promise<unknown>): Promise<void> => {
  const synced = syncedDatabase()
  const running = runningOn.get(synced) ?? new Map<string, Work>()
  runningOn.set(synced, running)
  const work: Work = running.get(command) ?? { failures: 0 }
  running.set(command, work)
  work.last = Promise.all([work.last, gathered])
    // What waits after a sign-out may be for the next account.
    .then(() => synced.isClosed || execute(command, handler, work.failures > 0))
    .catch(() => false)
    .then((isDone) => {
      clearTimeout(work.retry)
      work.failures = isDone ? 0 : work.failures + 1
      const again = () => void (synced.isClosed || executeNext(command, handler))
      if (!isDone) work.retry = setTimeout(again, Math.min(work.failures, longestPause) * minuteMs)
    })
  return work.last
}

/**
 * The commands by which the back office tells a representative's phone that data changed. One that fails goes on
 * waiting, and is tried again by itself.
 */
export const NotificationsCenterHelper = {
  getAllNotifications: () => new SyncCollection(collection)._getRealmList(),

  /** What waits now, by its ids. */
  getWaiting: async () => (await waiting()).map(({ _id }) => _id),

  /** Marks these as done. For a phone that has fetched everything since they were told. */
  async executeNotifications(ids: readonly string[]) {
    for (const _id of ids) await this.markAsExecuted(_id)
  },

  async markAsExecuted(_id: string) {
    DB.getRealmSync()?.set(collection, _id, "executed", true)
  },

  /** Executes what came while the application was closed. No kind waits for another. */
  async executeAllNotifications(handler: Handler) {
    await Promise.all([...tasksOf(await waiting())].map((command) => executeNext(command, handler)))
  },

  /** Executes what comes from now on, and what came since the start. */
  listenToNotificationsChanges(handler: Handler) {
    const synced = syncedDatabase()
    const gathering = new Set<string>()
    const take = (records: readonly SyncedRecord[]) => {
      for (const command of tasksOf(records)) {
        if (gathering.has(command)) continue
        gathering.add(command)
        const gathered = new Promise((resolve) => setTimeout(resolve, gatheringMs))
        void executeNext(
          command,
          handler,
          gathered.then(() => gathering.delete(command)),
        )
      }
    }
    synced.onChange(collection, take)
    take(synced.list(collection))
  },
}
