import type { SqlDatabase } from "../../platform/sql/types"
import { Records } from "./records"
import { TextSearches } from "./text-search"

/** Counts the writes: if `writes` has changed, what was read before may be outdated. */
export type CountingDatabase = SqlDatabase & { readonly writes: number }

const counting = (file: SqlDatabase): CountingDatabase => {
  const counted = {
    ...file,
    writes: 0,
    run: (sql, values) => {
      counted.writes++
      return file.run(sql, values)
    },
    transaction: (work) => {
      try {
        return file.transaction(work)
      } catch (error) {
        // After a rollback, rows that were read during the transaction are wrong. The new count drops them
        // from the caches of `Records`.
        counted.writes++
        throw error
      }
    },
  } satisfies CountingDatabase
  return counted
}

/** The readers of one SQLite file. All writes must go through its `sql`, too, so that they are counted. */
export const storeOf = (file: SqlDatabase) => {
  const sql = counting(file)
  return { sql, records: new Records(sql), searches: new TextSearches(sql) }
}
export type Store = ReturnType<typeof storeOf>
