/*
 * Measures opening a catalogue of 10,000 products, searching it key by key, and pulling a whole
 * catalogue for the first time. The first two share one phone that is filled while the module
 * loads, and read it through the shared `DB`. The last signs in to a started office and pulls into
 * a new phone each time. Each is held against simpler work on the same kind of data, such as plain
 * queries or a plain text search.
 */
import { DB } from "../app/database"
import { SalesHelper } from "../app/helpers/sales-helper"
import { UserHelper } from "../app/helpers/user-helper"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { findProducts, inOrder } from "../app/screens/sales/sales-screen/catalogue-search"
import { Api } from "../app/services/api"
import { compare } from "./compare"
import { pages, product } from "./received"
import { bareWorkOf, newPhone, startOffice } from "./transfer"

// 10,000 products with 20,000 variants.
const phone = newPhone()
// Twenty pages of 500 give products 0 to 9,999, with two variants each.
for (const page of pages(20, product)) {
  phone.db.saveAll("Product", page)
  // Every variant gets a place in the list, so no product is left out for want of one. In the
  // callback below, `product` is the id that the variant holds, not the imported function.
  const variants = page.flatMap(({ variants }) => variants ?? [])
  phone.db.saveAll(
    "MslSale",
    variants.map(({ _id = "", product }) => ({ _id: `list ${_id}`, variant_id: _id, product_id: product })),
  )
}

compare("opening the catalogue of 10,000 products", 3, () => {
  // Set again here, because pulling sales makes another phone the current one.
  DB.set(phone.db)
  const { sql } = phone
  const texts = "name, local_name, barcode, sku"
  const shown = `_id, ${texts}, position, description, product_img, measureunit_family, category, sub_category,
    variants, sv_tax, sv_measureUnit, createdAt, updatedAt, frozen_sales, frozen_pre_sales`
  return {
    // Reads the same rows and texts with two queries, without grouping the products or preparing
    // their search.
    bare: () => {
      const isListed = "_id IN (SELECT product_id FROM MslSale WHERE disabled = 0)"
      sql.all(`SELECT ${shown} FROM Product WHERE active = 1 AND ${isListed} ORDER BY category, position`)
      sql.all(`SELECT product, ${texts} FROM ProductVariant`)
    },
    ours: async (round) => {
      // Change the records, so that the last answer isn't reused.
      phone.db.updateAll("ProductCategory", { position: round })
      inOrder(await SalesHelper.getProducts("msl"))
    },
  }
})

// Compared with a plain search in the same texts.
compare("a keystroke in its search", 2, async () => {
  DB.set(phone.db)
  const catalogue = inOrder(await SalesHelper.getProducts("msl"))
  const texts = catalogue.flatMap(({ data }) => data.map(({ searchText }) => searchText))
  // Goes through five searches in turn, so rounds 2 and 7 both type "sku-77". The last, "nothing",
  // is in no product, so every text is read to its end.
  const typed = (round: number) => ["noor", "market", "sku-77", "irbid star", "nothing"][round % 5] ?? ""
  return {
    bare: (round) => {
      texts.filter((text) => text.includes(typed(round)))
    },
    ours: (round) => {
      findProducts(catalogue, typed(round))
    },
  }
})

startOffice("--products", "13300")

const pullSales = async () => {
  // A new phone for each call, since a second pull into the same one would find the records
  // already there.
  const { sql, db } = newPhone()
  DB.set(db)
  const api = new Api()
  const { login } = await api.login("bench", "rep", "orvanta")
  // The user is saved with the tokens of this sign-in before the stores are created, and the
  // representative is loaded before the sales.
  await new UserHelper().addOrUpdateUserData({
    ...{ namespace: "bench", user_id: login.userId, modules: ["Sales"] },
    ...{ access_token: login.accessToken, refresh_token: login.refreshToken, exp: login.exp },
  })
  const { representativeStore, salesStore } = createRootStore(new Environment(api))
  await representativeStore.getCurrentData()
  await salesStore.syncSales("login")
  return sql
}

// The bare side is derived from this same pull, so both sides concern the same records.
compare(
  "first pull of 20,000 variants and 100,000 prices",
  2,
  async () => ({ bare: await bareWorkOf(pullSales), ours: pullSales }),
  5,
)
