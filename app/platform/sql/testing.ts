import Database from "libsql"
import { madeOnce } from "./made-once"
import { transactions } from "./transactions"
import type { SqlDatabase, SqlValue } from "./types"

/** Native SQLite on a real file, as on the phone: for tests of what survives, and for benchmarks. */
export const openSqlFile = (path: string): SqlDatabase => {
  const database = new Database(path)
  const prepared = madeOnce((sql: string) => database.prepare(sql))
  const readers = madeOnce((sql: string) => database.prepare(sql).raw(true))
  const run: SqlDatabase["run"] = (sql, values = []) => prepared(sql).run(values).changes
  return {
    run,
    all: (sql, values = []) => readers(sql).all(values) as SqlValue[][],
    transaction: transactions(run),
    flushed: async () => {},
    close: () => database.close(),
  }
}
