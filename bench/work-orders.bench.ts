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
import { clientChoices } from "../app/screens/maintenance/choice-list"
import { Api } from "../app/services/api"
import { compare } from "./compare"
import { client, pages, workOrder } from "./received"

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

const newPhone = (name: string) => {
  const sql = openSqlFile(join(folder, `${name}.db`))
  // As on the phone.
  sql.all("PRAGMA journal_mode = WAL")
  return { sql, db: openDatabase(sql, { schemas, version: schemaVersion }) }
}

const { sql, db } = newPhone("orders")
const stores = createRootStore(new Environment(new Api()))
const { serviceStore } = stores
beforeAll(async () => {
  DB.set(db)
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

/** Opens the filter's list of clients and reads on in it. */
const chooseClient = (count: number) => {
  const phone = newPhone(`${count} clients`)
  for (const page of pages(count / 500, client)) phone.db.saveAll("Client", page)
  return async () => {
    DB.set(phone.db)
    for (let time = 0; time < 10; time++) {
      const { findPage } = clientChoices(stores)
      if ((await findPage("", 1)).length === 0) throw new Error("The filter offers no client")
      await findPage("", 2)
    }
  }
}
compare("opening a filter with 50,000 clients, to 500", 1.2, () => ({
  bare: chooseClient(500),
  ours: chooseClient(50_000),
}))
