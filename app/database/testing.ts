import initSqlJs from "sql.js"
import { sqlJsDatabase } from "../platform/sql/sql-js"
import { openSqlFile } from "../platform/sql/testing"
import type { SqlDatabase } from "../platform/sql/types"
import { DB } from "."
import { openDatabase } from "./engine/database"
import { schemas, schemaVersion } from "./schemas"

let file: SqlDatabase

/** The browser's SQLite is newer than the phone's, and some SQL behaves differently in the two. */
export const sqliteKinds = ["phone", "browser"] as const

/** Puts a fresh, empty database behind `DB`, in memory. */
export const openTestDatabase = async (kind: (typeof sqliteKinds)[number] = "browser") => {
  const { Database } = await initSqlJs()
  const sql = kind === "phone" ? openSqlFile(":memory:") : sqlJsDatabase(new Database())
  file = { ...sql, close() {} }
  return reopenTestDatabase()
}

/** Opens the same database again, as the next start of the application does, also after it was closed. */
export const reopenTestDatabase = (sql = file) => {
  const database = openDatabase(sql, { schemas, version: schemaVersion })
  DB.set(database)
  return database
}

/** Simulates the end of the application after so many steps in the database: all later calls fail. */
export const endAfter = (steps: number) => {
  let left = Number.POSITIVE_INFINITY
  const mortal = <Given extends readonly unknown[], Result>(work: (...given: Given) => Result) => {
    const step = () => {
      if (left-- <= 0) throw new Error("The application has ended")
    }
    return (...given: Given) => {
      step()
      const result = work(...given)
      step()
      return result
    }
  }
  const { run, all, transaction } = file
  reopenTestDatabase({
    ...file,
    run: mortal(run),
    all: mortal(all),
    // `transaction` returns what its callback returns. `mortal` loses that type.
    transaction: mortal(transaction) as typeof transaction,
  })
  left = steps
}
