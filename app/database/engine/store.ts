import type { SqlDatabase } from "../../platform/sql/types"
import { Records } from "./records"
import { TextSearches } from "./text-search"

/** Knows how often anything was written, so that what was read before can be told from what is there now. */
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
        // The transaction was undone, so that rows which were read meanwhile are wrong: a new count forgets
        // them.
        counted.writes++
        throw error
      }
    },
  } satisfies CountingDatabase
  return counted
}

/** What records are read from. All that is written passes here, too. */
export const storeOf = (file: SqlDatabase) => {
  const sql = counting(file)
  return { sql, records: new Records(sql), searches: new TextSearches(sql) }
}
export type Store = ReturnType<typeof storeOf>
