import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { openDatabase } from "../app/database/engine/database"
import { schemas, schemaVersion } from "../app/database/schemas"
import { openSqlFile } from "../app/platform/sql/testing"
import type { SqlDatabase } from "../app/platform/sql/types"

/** Starts a back office in a process of its own, so that it makes a page while the phone stores another. */
export const startOffice = (...sizes: string[]) => {
  const office = spawn("node", ["--import", "tsx", "back-office/main.ts", "--port", "0", ...sizes])
  beforeAll(async () => {
    const [greeting] = await once(office.stdout, "data")
    globalThis.orvantaSettings = { backOffice: /http:\S+/.exec(greeting)?.[0] }
  })
  afterAll(() => void office.kill())
}

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

let phones = 0
export const newPhone = () => {
  const sql = openSqlFile(join(folder, `${phones++}.db`))
  // As on the phone.
  sql.all("PRAGMA journal_mode = WAL")
  sql.run("PRAGMA synchronous = FULL")
  return { sql, db: openDatabase(sql, { schemas, version: schemaVersion }) }
}

/** All rows of a database, with the statement that stores them. */
const contents = (sql: SqlDatabase) =>
  sql
    .all("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'")
    .map(([table]) => ({ table, rows: sql.all(`SELECT * FROM "${table}"`) }))
    .map(({ table, rows }) => ({
      statement: `INSERT OR REPLACE INTO "${table}" VALUES (${rows[0]?.map(() => "?")})`,
      rows,
    }))

/**
 * The bare work behind a pull that fills a new phone: the same requests, one after the other, and then the same rows in
 * plain SQLite.
 */
export const bareWorkOf = async (pull: () => Promise<SqlDatabase>) => {
  const requests: Parameters<typeof fetch>[] = []
  const send = globalThis.fetch
  globalThis.fetch = (...request) => {
    requests.push(request)
    return send(...request)
  }
  const tables = contents(await pull())
  globalThis.fetch = send
  return async () => {
    for (const [address, { signal, ...request } = {}] of requests) {
      const answer = await send(address, request)
      const text = await answer.text()
      if (answer.headers.get("Content-Type")?.includes("json")) JSON.parse(text)
    }
    const { sql } = newPhone()
    for (const { statement, rows } of tables) {
      for (let from = 0; from < rows.length; from += 200) {
        sql.transaction(() => {
          for (const row of rows.slice(from, from + 200)) sql.run(statement, row)
        })
      }
    }
  }
}
