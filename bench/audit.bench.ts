import { DB } from "../app/database"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { Api } from "../app/services/api"
import { compare } from "./compare"
import { pages, product } from "./received"
import { newPhone } from "./transfer"

compare("a key in the audit's search over 20,000 products", 0.2, async () => {
  const { db, sql } = newPhone()
  DB.set(db)
  for (const page of pages(40, product)) db.saveAll("Product", page)
  const { auditStore } = createRootStore(new Environment(new Api()))
  const typed = (round: number) => ["noor", "market", "sku-77", "irbid star", "nothing"][round % 5] ?? ""
  // The first search also reads the products.
  await auditStore.searchProducts("")
  const columns = "_id, name, local_name, description, barcode, sku, product_img"
  return {
    bare: (round) => {
      const like = `%${typed(round)}%`
      sql.all(
        `SELECT ${columns} FROM Product WHERE active = 1 AND (name LIKE ? OR barcode LIKE ? OR sku LIKE ?)`,
        [like, like, like],
      )
    },
    ours: (round) => auditStore.searchProducts(typed(round)),
  }
})
