import type { BindParams, Database } from "sql.js"
import { madeOnce } from "./made-once"
import { transactions } from "./transactions"
import type { SqlDatabase, SqlValue } from "./types"

/** SQLite as WebAssembly, in memory: the database of the browser and of the tests. */
export const sqlJsDatabase = (database: Database): SqlDatabase => {
  const prepared = madeOnce((sql: string) => database.prepare(sql))

  /** Binds the values and reads all rows. */
  const execute = (sql: string, values: readonly SqlValue[]) => {
    const statement = prepared(sql)
    const rows: SqlValue[][] = []
    try {
      // The library only reads the list, though its types don't say so.
      statement.bind(values as BindParams)
      // Blobs, the only other type, are never stored.
      while (statement.step()) rows.push(statement.get() as SqlValue[])
    } finally {
      statement.reset()
    }
    return rows
  }
  const run: SqlDatabase["run"] = (sql, values = []) => {
    execute(sql, values)
    return database.getRowsModified()
  }

  return {
    run,
    all: (sql, values = []) => execute(sql, values),
    transaction: transactions(run),
    flushed: async () => {},
    close: () => database.close(),
  }
}
