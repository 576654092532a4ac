import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { performance } from "node:perf_hooks"
import { AppState } from "react-native"
import { DB } from "../app/database"
import { openDatabase } from "../app/database/engine/database"
import { searchedTexts } from "../app/database/engine/indexes"
import { schemas, schemaVersion } from "../app/database/schemas"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { openSqlFile } from "../app/platform/sql/testing"
import { Api } from "../app/services/api"
import { compare } from "./compare"
import { client, pages } from "./received"

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

// The application is on the screen.
AppState.currentState = "active"

const phoneWith = async (count: number) => {
  const sql = openSqlFile(join(folder, `${count}.db`))
  // As on the phone.
  sql.all("PRAGMA journal_mode = WAL")
  sql.run("PRAGMA synchronous = FULL")
  const db = openDatabase(sql, { schemas, version: schemaVersion })
  for (const page of pages(count / 500, client)) db.saveAll("Client", page)
  const pickUp = () => DB.set(db)
  pickUp()
  const stores = createRootStore(new Environment(new Api()))
  // After the first search, the texts of all clients are read in the background.
  await stores.searchStore.searchClients("a", false)
  await new Promise((resolve) => setTimeout(resolve, 1000))
  return { ...stores, sql, pickUp }
}
let full: Awaited<ReturnType<typeof phoneWith>>
let small: typeof full
beforeAll(async () => {
  small = await phoneWith(500)
  full = await phoneWith(50000)
})

// Compared with SQLite's own search in the same fields, for the first page.
compare(
  "typing in the search of 50,000 clients",
  0.1,
  () => {
    const fields = searchedTexts.Client!.map((field) => `${field} LIKE ?1`)
    const found = `SELECT client_id, name, latitude, longitude, distance, location_verified FROM Client
      WHERE disabled = 0 AND (${fields.join(" OR ")})`
    const typed = (round: number) => ["n", "no", "noo", "noor", "noor ", `noor ${"acgims"[round % 6]}`]
    return {
      bare: (round) => {
        for (const text of typed(round)) full.sql.all(found, [`%${text}%`]).slice(0, 50)
      },
      ours: async (round) => {
        for (const text of typed(round)) await full.searchStore.searchClients(text, false)
      },
    }
  },
  11,
)

const scroll =
  ({ searchStore, pickUp }: typeof full) =>
  async () => {
    pickUp()
    await searchStore.searchClients("", false)
    for (let page = 2; page <= 9; page++) await searchStore.searchClients("", false, page)
  }
compare("scrolling through 50,000 clients, to 500", 3, () => ({ bare: scroll(small), ours: scroll(full) }))

/** The longest time for which the work blocked the screen. */
const standstill = async (work: () => Promise<unknown>) => {
  let [longest, last] = [0, performance.now()]
  const timer = setInterval(() => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
  }, 1)
  await work()
  clearInterval(timer)
  return longest
}

// Compared with plain SQLite, which writes the same distances in one transaction.
const write = (round: number) =>
  full.sql.transaction(() => {
    for (const [id] of full.sql.all("SELECT client_id FROM Client WHERE disabled = 0"))
      full.sql.run("UPDATE Client SET distance = ? WHERE client_id = ?", [round * 100, id!])
  })
const measureFrom = (round: number) => {
  full.pickUp()
  full.mapStore.updateMyLocation({ latitude: 32 + round / 100, longitude: 35.9 })
  return full.mapStore.veryIntensiveTask()
}
compare("measuring 50,000 distances", 3, () => ({ bare: write, ours: measureFrom }), 11)
compare(
  "longest wait of the screen meanwhile",
  0.1,
  () => ({ bare: write, ours: (round) => standstill(() => measureFrom(round + 20)) }),
  11,
)

compare(
  "points for the map at each rest, to the first time",
  0.01,
  async () => {
    full.pickUp()
    await full.mapStore.enabledDisabledNearBy()
    const points = () => full.mapStore.getNearByClientsFromRealm()
    return {
      bare: (round) => {
        full.sql.run("UPDATE Client SET distance = ? WHERE disabled = 0", [round])
        full.pickUp()
        return points()
      },
      ours: points,
    }
  },
  11,
)
