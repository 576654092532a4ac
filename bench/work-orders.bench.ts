import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { DB } from "../app/database"
import { openDatabase } from "../app/database/engine/database"
import { schemas, schemaVersion } from "../app/database/schemas"
import { ServiceHelper } from "../app/helpers/service-helper"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { openSqlFile } from "../app/platform/sql/testing"
import { Api } from "../app/services/api"
import { compare } from "./compare"
import { pages, workOrder } from "./received"

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

const sql = openSqlFile(join(folder, "orders.db"))
// As on the phone.
sql.all("PRAGMA journal_mode = WAL")
const { serviceStore } = createRootStore(new Environment(new Api()))
beforeAll(async () => {
  DB.set(openDatabase(sql, { schemas, version: schemaVersion }))
  for (const page of pages(20, workOrder)) await new ServiceHelper().updateWorkOrders(page)
})

/** What a row shows, read by plain SQLite. */
const shown = `SELECT _id, disabled, name, local_name, client_location, due_date, priority_human, start_date, status,
  build, createdAt, client FROM WorkOrder WHERE disabled = 0 AND start_date < ?`
const read = (condition: string) => () => void sql.all(`${shown} AND ${condition}`, [Date.now()])

compare("the list of 10,000 work orders", 3, () => ({
  bare: read("status <> 'done' ORDER BY updatedAt DESC"),
  ours: () => serviceStore.getWorkOrders("disabled == false && status != 'done'"),
}))

compare("the calendar of 10,000 work orders", 3, () => ({
  bare: read("due_date > 0 ORDER BY updatedAt DESC"),
  ours: () => serviceStore.getWorkOrdersByGroupByDay("disabled == false && due_date > 0"),
}))
