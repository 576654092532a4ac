import { DB } from "../database"
import { SyncCollection, syncedDatabase } from "../database/records"
import type { SyncedDatabase, SyncedRecord } from "../platform/device-sync"
import { backgroundCheatSheet, isFetchedByStores } from "../services/server-commands/updaters"

const collection = "crm.notificationsCenter"
/** How long to gather equal commands: an import in the back office sends one for every record. */
const gatheringMs = 300
const minuteMs = 60_000
/** After how many minutes, at most, a failed command is tried again. */
const longestPause = 10

/**
 * Reloads what the screens show. If it fetches the records itself, it returns whether all of them have come.
 * With `isAgain`, an earlier attempt has failed and the user knows it: no second message.
 */
type Handler = (command: string, isAgain: boolean) => Promise<boolean>

const waiting = () => new SyncCollection(collection)._getRealmList("executed = false")

/** The commands in these records that are still to be executed, each once. Unknown commands are ignored. */
const tasksOf = (records: readonly SyncedRecord[]) =>
  new Set(
    records.flatMap(({ command, executed }) =>
      !executed && typeof command === "string" && Object.hasOwn(backgroundCheatSheet, command) ? command : [],
    ),
  )

/** Executes all waiting commands of this kind at once. Returns false if they must stay waiting. */
const execute = async (command: string, handler: Handler, isAgain: boolean) => {
  const same = (await waiting()).filter((record) => record.command === command)
  if (same.length === 0) return true
  await backgroundCheatSheet[command]?.()
  const shown = handler(command, isAgain)
  if (isFetchedByStores(command) && !(await shown)) return false
  // Mark only these: a command that came meanwhile may concern changes that weren't fetched yet.
  for (const { _id } of same) await NotificationsCenterHelper.markAsExecuted(_id)
  await shown
  return true
}

type Work = { last?: Promise<void>; failures: number; retry?: ReturnType<typeof setTimeout> }
/** The last run of each kind of command. The next one waits for it, so that no two run at once. */
const runningOn = new WeakMap<SyncedDatabase, Map<string, Work>>()

/**
 * A failed command doesn't block the others, and is tried again after ever longer pauses. The device sync
 * reports it only once, and until it has succeeded, the representative may sell at old prices.
 */
const executeNext = (command: string, handler: Handler, gathered?: Promise<unknown>): Promise<void> => {
  const synced = syncedDatabase()
  const running = runningOn.get(synced) ?? new Map<string, Work>()
  runningOn.set(synced, running)
  const work: Work = running.get(command) ?? { failures: 0 }
  running.set(command, work)
  work.last = Promise.all([work.last, gathered])
    // After a sign-out, the waiting commands may belong to the next account.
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
 * The commands by which the back office tells a representative's phone that data changed. A failed one stays
 * waiting, and is tried again automatically.
 */
export const NotificationsCenterHelper = {
  getAllNotifications: () => new SyncCollection(collection)._getRealmList(),

  /** The ids of the waiting commands. */
  getWaiting: async () => (await waiting()).map(({ _id }) => _id),

  /** Marks these commands as done, after a sign-in that has fetched everything since they arrived. */
  async executeNotifications(ids: readonly string[]) {
    for (const _id of ids) await this.markAsExecuted(_id)
  },

  async markAsExecuted(_id: string) {
    DB.getRealmSync()?.set(collection, _id, "executed", true)
  },

  /** Executes the commands that came while the application was closed, different kinds at the same time. */
  async executeAllNotifications(handler: Handler) {
    await Promise.all([...tasksOf(await waiting())].map((command) => executeNext(command, handler)))
  },

  /** Executes the commands that come from now on, and those that came since the start. */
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
