import type { SqlDatabase } from "../../platform/sql/types"
import { Records } from "./records"
import { TextSearches } from "./text-search"

/** What records are read from. */
export const storeOf = (sql: SqlDatabase) => ({
  sql,
  records: new Records(sql),
  searches: new TextSearches(sql),
})
export type Store = ReturnType<typeof storeOf>
