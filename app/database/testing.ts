import initSqlJs from "sql.js"
import { sqlJsDatabase } from "../platform/sql/sql-js"
import type { SqlDatabase } from "../platform/sql/types"
import { DB } from "."
import { openDatabase } from "./engine/database"
import { schemas, schemaVersion } from "./schemas"

let file: SqlDatabase

/** Puts a fresh, empty database behind `DB`, in memory. */
export const openTestDatabase = async () => {
  const { Database } = await initSqlJs()
  file = { ...sqlJsDatabase(new Database()), close() {} }
  return reopenTestDatabase()
}

/** The same database as the next start finds it, also after it was closed. */
export const reopenTestDatabase = () => {
  const database = openDatabase(file, { schemas, version: schemaVersion })
  DB.set(database)
  return database
}
