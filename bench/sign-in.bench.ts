import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { performance } from "node:perf_hooks"
import { reaction } from "mobx"
import { AppState } from "react-native"
import { DB } from "../app/database"
import { openDatabase } from "../app/database/engine/database"
import { schemas, schemaVersion } from "../app/database/schemas"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { openSqlFile } from "../app/platform/sql/testing"
import type { SqlDatabase } from "../app/platform/sql/types"
import { Api } from "../app/services/api"
import { compare } from "./compare"

// In a process of its own, as everywhere: while it makes a page, the phone can store the one before.
const office = spawn("node", [
  ...["--import", "tsx", "back-office/main.ts"],
  ...["--port", "0", "--clients", "50000"],
])
const folder = mkdtempSync(join(tmpdir(), "bench-"))
beforeAll(async () => {
  const [greeting] = await once(office.stdout, "data")
  globalThis.orvantaSettings = { backOffice: /http:\S+/.exec(greeting)?.[0] }
})
afterAll(() => {
  office.kill()
  rmSync(folder, { recursive: true })
})

// Somebody looks at the dialog.
AppState.currentState = "active"

let phones = 0
const newPhone = () => {
  const sql = openSqlFile(join(folder, `${phones++}.db`))
  // As on the phone.
  sql.all("PRAGMA journal_mode = WAL")
  sql.run("PRAGMA synchronous = FULL")
  return { sql, db: openDatabase(sql, { schemas, version: schemaVersion }) }
}

/** How long something stood still at most, in milliseconds. */
const longest = { dialog: 0, thread: 0 }
const watch = (name: keyof typeof longest) => {
  let last = performance.now()
  return () => {
    const now = performance.now()
    longest[name] = Math.max(longest[name], now - last)
    last = now
  }
}

const signIn = async () => {
  const { sql, db } = newPhone()
  DB.set(db)
  const { authStore } = createRootStore(new Environment(new Api()))
  const timer = setInterval(watch("thread"), 1)
  const stop = reaction(() => [authStore.loginStepsMessage, authStore.progressCount], watch("dialog"))
  await authStore.login("bench", "rep", "orvanta")
  stop()
  clearInterval(timer)
  DB.realmSync?.close()
  Object.assign(DB, { user: undefined, realmSync: undefined })
  return sql
}

/** All rows of a database, with the statements that store them. */
const contents = (sql: SqlDatabase) =>
  sql
    .all("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'")
    .map(([table]) => ({ table, rows: sql.all(`SELECT * FROM "${table}"`) }))
    .map(({ table, rows }) => ({
      statement: `INSERT OR REPLACE INTO "${table}" VALUES (${rows[0]?.map(() => "?")})`,
      rows,
    }))

// Against the same requests, one after the other, and then the same rows in plain SQLite.
compare(
  "first sign-in with 50,000 clients",
  1.5,
  async () => {
    const requests: Parameters<typeof fetch>[] = []
    const send = globalThis.fetch
    globalThis.fetch = (...request) => {
      requests.push(request)
      return send(...request)
    }
    const tables = contents(await signIn())
    globalThis.fetch = send
    return {
      bare: async () => {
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
      },
      ours: signIn,
    }
  },
  5,
)

test("its dialog moves", () => {
  for (const [name, pause] of Object.entries({
    "longest standstill of its dialog": longest.dialog,
    "longest standstill of the program": longest.thread,
  })) {
    const verdict = pause <= 500 ? "  " : "! "
    process.stdout.write(`${verdict}${name.padEnd(52)} ${pause.toFixed(0).padStart(6)}   (ms; at most 500)\n`)
  }
})
