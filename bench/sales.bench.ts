import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { DB } from "../app/database"
import { openDatabase } from "../app/database/engine/database"
import { schemas, schemaVersion } from "../app/database/schemas"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { openSqlFile } from "../app/platform/sql/testing"
import { Api } from "../app/services/api"
import { compare } from "./compare"
import { client, pages, priceListItem, product } from "./received"

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

/** An open order of 200 lines, on a phone with this many prices. */
const orderWith = async (prices: number) => {
  const sql = openSqlFile(join(folder, `${prices}.db`))
  // As on the phone.
  sql.all("PRAGMA journal_mode = WAL")
  sql.run("PRAGMA synchronous = FULL")
  const db = openDatabase(sql, { schemas, version: schemaVersion })
  db.save("User", { _id: "LOCALE_USER", user_id: "rep", namespace: "bench" })
  db.save("SalesMeasureUnit", { _id: "piece", name: "Piece", factor: 1 })
  for (const page of pages(prices / 500, priceListItem)) db.saveAll("PricesListItem", page)
  const pickUp = () => DB.set(db)
  pickUp()

  const { mapStore, salesStore } = createRootStore(new Environment(new Api()))
  db.save("Client", client(1))
  mapStore.updateSelectedClientData(db.get("Client", client(1).client_id ?? "") as never)
  salesStore.setupStructure("salesOrder")
  await salesStore.setupBasket()
  for (let index = 0; index < 200; index++) {
    const { _id = "", name, variants = [] } = product(index)
    await salesStore.addToBasket({
      _id,
      qty: 5,
      price: 1000,
      measureunit: { _id: "piece", name: "Piece", factor: 1 },
      tax: { name: "General", type: "additive", rate: 0.16 },
      variant: { ...variants[0], variant_id: variants[0]?._id ?? "", product_id: _id, product_name: name },
    })
  }
  return { sql, salesStore, pickUp }
}
let full: Awaited<ReturnType<typeof orderWith>>
let small: typeof full
beforeAll(async () => {
  small = await orderWith(500)
  full = await orderWith(100_000)
})

const tap =
  ({ salesStore, pickUp }: typeof full) =>
  (round: number) => {
    pickUp()
    return salesStore.updateBasketQuantity(100, round % 2 ? 1 : -1)
  }
compare("a tap on plus: 200 lines, 100,000 prices to 500", 1.1, () => ({ bare: tap(small), ours: tap(full) }))

// Compared with plain SQLite, which writes the same text into one row.
compare("keeping a basket of 200 lines", 2, () => ({
  bare() {
    const cart = JSON.stringify(full.salesStore.invoice)
    full.sql.run("UPDATE SalesCart SET cart = ?", [cart])
  },
  ours() {
    full.pickUp()
    return full.salesStore.updateSalesCart()
  },
}))
