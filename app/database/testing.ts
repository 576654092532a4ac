import initSqlJs from "sql.js"
import { sqlJsDatabase } from "../platform/sql/sql-js"
import { openSqlFile } from "../platform/sql/testing"
import type { SqlDatabase } from "../platform/sql/types"
import { DB } from "."
import { openDatabase } from "./engine/database"
import { schemas, schemaVersion } from "./schemas"

let file: SqlDatabase

/** The browser's SQLite is newer than the phone's, and not all of SQL means the same to both. */
export const sqliteKinds = ["phone", "browser"] as const

/** Puts a fresh, empty database behind `DB`, in memory. */
export const openTestDatabase = async (kind: (typeof sqliteKinds)[number] = "browser") => {
  const { Database } = await initSqlJs()
  const sql = kind === "phone" ? openSqlFile(":memory:") : sqlJsDatabase(new Database())
  file = { ...sql, close() {} }
  return reopenTestDatabase()
}

/** The same database as the next start finds it, also after it was closed. */
export const reopenTestDatabase = () => {
  const database = openDatabase(file, { schemas, version: schemaVersion })
  DB.set(database)
  return database
}
