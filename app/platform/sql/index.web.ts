import initSqlJs from "sql.js"
import { assetUri } from "../asset"
import { sqlJsDatabase } from "./sql-js"
import type { SqlDatabase } from "./types"

export const openSqlDatabase = async (_name: string): Promise<SqlDatabase> => {
  const { Database } = await initSqlJs({ locateFile: () => assetUri(require("sql.js/dist/sql-wasm.wasm")) })
  return sqlJsDatabase(new Database())
}
