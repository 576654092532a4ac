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
 * The stored file, with room to grow. The library keeps the bytes that `slice` answers, and copies all of
 * them each time the room is used up.
 */
const withRoom = (snapshot: Uint8Array) => {
  const file = new Uint8Array(2 * snapshot.length)
  file.set(snapshot)
  return Object.assign(snapshot, { slice: () => file })
}

/** The outcome of commits that are stored together. */
const newFate = () => {
  let end: (failure?: unknown) => void = () => {}
  const known = new Promise<void>((resolve, reject) => {
    end = (failure) => (failure ? reject(failure) : resolve())
  })
  // Without a handler, a failure that no caller awaits would be reported as unhandled.
  known.catch(() => {})
  return { known, end }
}

/**
 * A database in memory whose commits are written to the browser's storage a moment later: `flushed` tells
 * when. A commit that can't be stored is undone in memory too, since its caller was told that it failed. A
 * journal that is longer than half the file, and than `shortJournal`, is replaced by a new snapshot.
 */
export const journaledDatabase = (
  { Database }: SqlJsStatic,
  journal: Journal,
  shortJournal = 4_000_000,
  pauseMs = 3000,
): SqlDatabase => {
  const file = new Database(journal.snapshot && withRoom(journal.snapshot))
  const memory = sqlJsDatabase(file)
  // Otherwise each transaction first copies what it changes into a second file, which grows anew each time.
  memory.all("PRAGMA journal_mode = MEMORY")
  memory.transaction(() => {
    for (const { sql, values } of journal.entries) memory.run(sql, values)
  })

  let journalSize = sizeOf(journal.entries)
  let snapshotSize = journal.snapshot?.length ?? 0
  let depth = 0
  /**
   * The statements that aren't written to the browser yet: those of earlier commits, then those of the
   * running transaction.
   */
  let log: Entry[] = []
  let isWriting = false
  let running = Promise.resolve()
  let tellUndone = () => {}

  /** The outcome of the last write to the browser, and that of the next one. */
  let [given, next] = [newFate(), newFate()]
  given.end()

  /** Savepoints in memory, one for each write to the browser, open until all of them are stored. */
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

  /** Commits that come during one write go with the next. */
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
        // Commits that came during this write may build on the lost ones, so they are undone as well.
        endParts(isPartOpen ? 2 : 1, true)
        log = []
        given.end(error)
        next.end(error)
        // The failed commits are undone, so nothing is left to store: a later `flushed` must not get their failure.
        given = newFate()
        next = newFate()
        given.end()
        tellUndone()
      }
    }
    endParts(parts)
  }
  const fold = async () => {
    // A transaction that changed nothing has left its savepoint open.
    endParts(parts)
    const snapshot = file.export()
    journalSize = 0
    try {
      await journal.fold(snapshot)
    } catch (error) {
      // The journal still has everything. It only takes longer to read, until it has grown by as much again.
      reportError("storing a snapshot of the database", error)
    }
    snapshotSize = snapshot.length
  }
  const alone = (work: () => Promise<void>) => {
    isWriting = true
    running = work().finally(() => {
      isWriting = false
      // Commits may have come during the snapshot.
      committed()
    })
  }
  let pause: ReturnType<typeof setTimeout> | undefined
  const committed = () => {
    if (depth > 0 || isWriting) return
    clearTimeout(pause)
    if (log.length > 0) return alone(write)
    // A snapshot blocks the page, so it waits for a pause: a long pull would need one after the other.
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
        // SQLite keeps the text of deleted rows in the file until new rows overwrite it.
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
