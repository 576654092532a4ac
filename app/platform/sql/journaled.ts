import type { SqlJsStatic } from "sql.js"
import { type Entry, type Journal, TakenError } from "./journal"
import { sqlJsDatabase } from "./sql-js"
import type { SqlDatabase } from "./types"

const sizeOf = (entries: readonly Entry[]) =>
  entries
    .flatMap(({ sql, values }) => [sql, ...values])
    .reduce<number>((size, part) => size + String(part).length, 0)

/**
 * A database in memory whose commits are also written to the browser's storage, a moment later: `flushed` tells when.
 * A journal that is longer than half the file, and than the given size, gives way to a new snapshot.
 */
export const journaledDatabase = (
  { Database }: SqlJsStatic,
  journal: Journal,
  shortJournal = 4_000_000,
): SqlDatabase => {
  const file = new Database(journal.snapshot)
  const memory = sqlJsDatabase(file)
  memory.transaction(() => {
    for (const { sql, values } of journal.entries) memory.run(sql, values)
  })

  let journalSize = sizeOf(journal.entries)
  let snapshotSize = journal.snapshot?.length ?? 0
  let depth = 0
  /** What the running transaction did, after what is committed and not yet written. */
  let log: Entry[] = []
  let writing: Promise<void> | undefined
  let failure: unknown

  /** What is committed while one write is under way goes with the next. */
  const write = async () => {
    while (log.length > 0) {
      const entries = log
      log = []
      journalSize += sizeOf(entries)
      if (journalSize <= Math.max(shortJournal, snapshotSize / 2)) await journal.append(entries)
      else {
        const snapshot = file.export()
        await journal.fold(snapshot)
        snapshotSize = snapshot.length
        journalSize = 0
      }
    }
    failure = undefined
  }
  const committed = () => {
    if (depth > 0 || log.length === 0) return
    writing ??= write()
      .catch((error) => {
        failure = error
        // The journal has a gap now. Only a whole snapshot can mend it, so the next write makes one.
        journalSize = Number.POSITIVE_INFINITY
      })
      .finally(() => {
        writing = undefined
      })
  }

  return {
    ...memory,
    run(sql, values = []) {
      if (journal.isTaken) throw new TakenError()
      const changed = memory.run(sql, values)
      log.push({ sql, values })
      committed()
      return changed
    },
    transaction(work) {
      const start = log.length
      depth++
      try {
        return memory.transaction(work)
      } catch (error) {
        log.length = start
        throw error
      } finally {
        depth--
        committed()
      }
    },
    async flushed() {
      await writing
      if (failure) throw failure
    },
    close() {
      memory.close()
      journal.close()
    },
  }
}
