import type { SqlDatabase } from "./types"

/** Transactions within transactions, from plain statements. The outermost one commits. */
export const transactions = (
  run: (sql: string) => unknown,
  ended: (isCommitted: boolean) => void = () => {},
): SqlDatabase["transaction"] => {
  let depth = 0
  return (work) => {
    const [begin, commit, undo] =
      depth === 0
        ? ["BEGIN IMMEDIATE", "COMMIT", "ROLLBACK"]
        : [`SAVEPOINT s${depth}`, `RELEASE s${depth}`, `ROLLBACK TO s${depth}`]
    run(begin)
    depth++
    try {
      const result = work()
      run(commit)
      if (depth === 1) ended(true)
      return result
    } catch (error) {
      run(undo)
      if (depth === 1) ended(false)
      else run(commit)
      throw error
    } finally {
      depth--
    }
  }
}
