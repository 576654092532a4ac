import type { SqlJsStatic } from "sql.js"
import { reportError } from "../crash-reporter"
import { type Entry, type Journal, TakenError } from "./journal"
import { sqlJsDatabase } from "./sql-js"
import { transactions } from "./transactions"
import type { SqlDatabase } from "./types"

const sizeOf = (entries: readonly Entry[]) => {
  let size = 0
  for (const { sql, values } of entries) {
    size += sql.length
    for (const value of values) size += typeof value === "string" ? value.length : 8
  }
  return size
}

/**
 * The stored file, with room to grow. The library keeps the bytes that `slice` answers, and copies all of them whenever
 * their room ends.
 */
const withRoom = (snapshot: Uint8Array) => {
  const file = new Uint8Array(2 * snapshot.length)
  file.set(snapshot)
  return Object.assign(snapshot, { slice: () => file })
}

/** What becomes of commits that are stored together. */
const newFate = () => {
  let end: (failure?: unknown) => void = () => {}
  const known = new Promise<void>((resolve, reject) => {
    end = (failure) => (failure ? reject(failure) : resolve())
  })
  // Without a listener, a failure that nobody waits for would be reported as an unhandled one.
  known.catch(() => {})
  return { known, end }
}

/**
 * A database in memory whose commits are also written to the browser's storage, a moment later: `flushed` tells when.
 * What can't be stored there is undone in memory, or it would be used although its maker had to do it again. A journal
 * that is longer than half the file, and than the given size, gives way to a new snapshot.
 */
export const journaledDatabase = (
  { Database }: SqlJsStatic,
  journal: Journal,
  shortJournal = 4_000_000,
  pauseMs = 3000,
): SqlDatabase => {
  const file = new Database(journal.snapshot && withRoom(journal.snapshot))
  const memory = sqlJsDatabase(file)
  // Otherwise what a transaction changes is first copied into a second file, which grows anew each time.
  memory.all("PRAGMA journal_mode = MEMORY")
  memory.transaction(() => {
    for (const { sql, values } of journal.entries) memory.run(sql, values)
  })

  let journalSize = sizeOf(journal.entries)
  let snapshotSize = journal.snapshot?.length ?? 0
  let depth = 0
  /** What the running transaction did, after what is committed and not yet written. */
  let log: Entry[] = []
  let isWriting = false
  let running = Promise.resolve()
  let tellUndone = () => {}

  /** Whether the browser has what was last given to it, and what will be given next. */
  let [given, next] = [newFate(), newFate()]
  given.end()

  /** Parts of one transaction in memory that stays open until the browser has all of them: one for each write. */
  let parts = 0
  let isPartOpen = false
  const beginPart = () => {
    if (isPartOpen) return
    memory.run("SAVEPOINT unstored")
    parts++
    isPartOpen = true
  }
  const endParts = (count: number, undo = false) => {
    for (let left = count; left > 0; left--) {
      if (undo) memory.run("ROLLBACK TO unstored")
      memory.run("RELEASE unstored")
    }
    parts -= count
    isPartOpen = false
  }

  /** What is committed while one write is under way goes with the next. */
  const write = async () => {
    while (log.length > 0) {
      const entries = log
      log = []
      given = next
      next = newFate()
      isPartOpen = false
      try {
        await journal.append(entries)
        journalSize += sizeOf(entries)
        given.end()
      } catch (error) {
        // An open transaction may build on the commits that were lost, so that it has to be undone with them.
        endParts(isPartOpen ? 2 : 1, true)
        log = []
        given.end(error)
        next.end(error)
        // Everything that failed is undone: whoever asks from now on waits for nothing.
        given = newFate()
        next = newFate()
        given.end()
        tellUndone()
      }
    }
    endParts(parts)
  }
  const fold = async () => {
    // A transaction that changed nothing has left its part open.
    endParts(parts)
    const snapshot = file.export()
    journalSize = 0
    try {
      await journal.fold(snapshot)
    } catch (error) {
      // The journal still tells all. It only takes longer to read, until as much has come again.
      reportError("storing a snapshot of the database", error)
    }
    snapshotSize = snapshot.length
  }
  const alone = (work: () => Promise<void>) => {
    isWriting = true
    running = work().finally(() => {
      isWriting = false
      // Something may have come during the snapshot.
      committed()
    })
  }
  let pause: ReturnType<typeof setTimeout> | undefined
  const committed = () => {
    if (depth > 0 || isWriting) return
    clearTimeout(pause)
    if (log.length > 0) return alone(write)
    // A snapshot holds everything up: a long pull would need one after the other.
    if (journalSize > Math.max(shortJournal, snapshotSize / 2)) pause = setTimeout(() => alone(fold), pauseMs)
  }

  const transaction = transactions(memory.run, 1)
  return {
    ...memory,
    run(sql, values = []) {
      if (journal.isTaken) throw new TakenError()
      if (depth === 0) beginPart()
      const changed = memory.run(sql, values)
      log.push({ sql, values })
      committed()
      return changed
    },
    transaction(work) {
      if (depth === 0) beginPart()
      const start = log.length
      depth++
      try {
        return transaction(work)
      } catch (error) {
        log.length = start
        throw error
      } finally {
        depth--
        committed()
      }
    },
    flushed: () => (log.length > 0 ? next : given).known,
    async purge() {
      while (isWriting) await running
      clearTimeout(pause)
      alone(async () => {
        endParts(parts)
        // A file keeps the text of deleted rows until others take their room.
        memory.run("VACUUM")
        await fold()
      })
      await running
    },
    onUndone(listener) {
      tellUndone = listener
    },
    close() {
      clearTimeout(pause)
      memory.close()
      journal.close()
    },
  }
}
