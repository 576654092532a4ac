import { openDatabaseSync } from "expo-sqlite"
import { madeOnce } from "./made-once"
import { transactions } from "./transactions"
import type { SqlDatabase } from "./types"

export const openSqlDatabase = async (name: string): Promise<SqlDatabase> => {
  const database = openDatabaseSync(name)
  const prepared = madeOnce((sql: string) => database.prepareSync(sql))
  const execute = (sql: string, values: readonly unknown[]) => {
    return prepared(sql).executeForRawResultSync(values as never)
  }
  const run: SqlDatabase["run"] = (sql, values = []) => execute(sql, values).changes
  return {
    run,
    all: (sql, values = []) => execute(sql, values).getAllSync() as never,
    transaction: transactions(run),
    flushed: async () => {},
    close: () => database.closeSync(),
  }
}
