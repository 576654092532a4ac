import initSqlJs from "sql.js"
import { sqlJsDatabase } from "../platform/sql/sql-js"
import { DB } from "."
import { openDatabase } from "./engine/database"
import { schemas, schemaVersion } from "./schemas"

/** Puts a fresh, empty database behind `DB`, in memory. */
export const openTestDatabase = async () => {
  const { Database } = await initSqlJs()
  const database = openDatabase(sqlJsDatabase(new Database()), { schemas, version: schemaVersion })
  DB.set(database)
  return database
}
