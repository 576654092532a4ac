import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtemp, readdir, rm } from "node:fs/promises"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { openSqlFile } from "../../platform/sql/testing"
import { schemas, schemaVersion } from "../schemas"
import { openDatabase } from "./database"

/** Stores one record, then more and more of them in a transaction that never ends. */
const writer = (path: string) => `
  const { openDatabase } = require(${JSON.stringify(require.resolve("./database"))})
  const { openSqlFile } = require(${JSON.stringify(require.resolve("../../platform/sql/testing"))})
  const { schemas, schemaVersion } = require(${JSON.stringify(require.resolve("../schemas"))})

  const sql = openSqlFile(${JSON.stringify(path)})
  const db = openDatabase(sql, { schemas, version: schemaVersion })
  db.save("Tag", { _id: "before", tag: "before", type: "client" })
  // With so little memory, the unfinished work reaches the file.
  sql.run("PRAGMA cache_size = 5")
  db.write(() => {
    db.updateAll("Tag", { tag: "changed" })
    for (let count = 0; ; count++) {
      db.save("Tag", { _id: String(count), tag: "x".repeat(1000), type: "client" })
      if (count === 5000) process.stdout.write("in the middle")
    }
  })
`

test("a process killed in the middle of a transaction leaves the state before it", async () => {
  const folder = await mkdtemp(join(tmpdir(), "records-"))
  const path = join(folder, "records.db")
  const child = spawn(process.execPath, ["--require", "tsx/cjs", "--eval", writer(path)], {
    stdio: ["ignore", "pipe", "inherit"],
  })
  const gone = once(child, "exit")
  await Promise.race([once(child.stdout, "data"), gone])
  child.kill("SIGKILL")
  expect(await gone).toEqual([null, "SIGKILL"])
  // The journal is left because the file is half changed: SQLite has to undo that.
  expect(await readdir(folder)).toContain("records.db-journal")

  const sql = openSqlFile(path)
  const db = openDatabase(sql, { schemas, version: schemaVersion })
  expect(db.list("Tag").map(({ tag }) => tag)).toEqual(["before"])
  expect(sql.all("PRAGMA integrity_check")).toEqual([["ok"]])
  db.close()
  await rm(folder, { recursive: true })
})
