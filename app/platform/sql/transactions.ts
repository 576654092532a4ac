import type { SqlDatabase } from "./types"

/** Nested transactions, from plain statements. With `outer` 1, all of them run inside an open one. */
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
        // After some failures, such as a full disk, SQLite has already undone everything itself.
      }
      throw error
    } finally {
      depth--
    }
  }
}
