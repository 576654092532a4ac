import type { SqlDatabase } from "./types"

/** Transactions within transactions, from plain statements. With `outer` 1, all of them are parts of one that is open. */
export const transactions = (run: (sql: string) => unknown, outer = 0): SqlDatabase["transaction"] => {
  let depth = outer
  return (work) => {
    const part = `part${depth}`
    run(depth === 0 ? "BEGIN IMMEDIATE" : `SAVEPOINT ${part}`)
    depth++
    try {
      const result = work()
      run(depth === 1 ? "COMMIT" : `RELEASE ${part}`)
      return result
    } catch (error) {
      try {
        run(depth === 1 ? "ROLLBACK" : `ROLLBACK TO ${part}`)
        if (depth > 1) run(`RELEASE ${part}`)
      } catch {
        // After some failures, of the disk for one, SQLite has undone everything itself.
      }
      throw error
    } finally {
      depth--
    }
  }
}
