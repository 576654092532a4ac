/*
 * Checks which products `ProductHelper` finds by text, category, id and barcode, and what it does
 * when there is none. `openShop` runs before each test. The table's questions are functions
 * because the table itself is built earlier, before there is a shop to ask.
 */
import { database } from "../database/records"
import { searchedBarcode } from "../utils/barcodes"
import { openShop } from "./catalogue/testing"
import { ProductHelper } from "./product-helper"

const products = new ProductHelper()
beforeEach(openShop)
const all = ["juice", "milk", "water", "gift"]

test.each([
  { what: "those that are sold", ask: () => products.getAllProducts(), found: all },
  { what: "a search for nothing", ask: () => products.searchAdvanceProducts(""), found: all },
  { what: "a part of a barcode", ask: () => products.searchAdvanceProducts("abc"), found: ["juice"] },
  { what: "what isn't sold", ask: () => products.searchAdvanceProducts("SYR"), found: [] },
  { what: "a sign that means more to a database", ask: () => products.searchAdvanceProducts("%"), found: [] },
  { what: "a part of a name", ask: () => products.searchProducts("I"), found: ["juice", "milk", "gift"] },
  {
    what: "a name within a category",
    // The name alone would also match milk and gift; the category leaves juice. "ALL" adds no
    // condition.
    ask: () => products.searchProducts("i", "PRODUCT", "drinks", "ALL"),
    found: ["juice"],
  },
  {
    what: "a whole barcode, in other letters",
    // Any kind but "PRODUCT" compares the whole barcode, ignoring case. Neither "ALL" nor an empty
    // id narrows the result.
    ask: () => products.searchProducts("abc", "BARCODE", "ALL", ""),
    found: ["juice"],
  },
  {
    what: "a part of a barcode as a whole one",
    ask: () => products.searchProducts("AB", "BARCODE"),
    found: [],
  },
  { what: "all categories", ask: () => products.filterProducts("ALL"), found: all },
  { what: "all categories in Arabic", ask: () => products.filterProducts("الجميع", "cold"), found: all },
  { what: "a category", ask: () => products.filterProducts("drinks", "ALL"), found: ["juice", "water"] },
  { what: "a part of a category", ask: () => products.filterProducts("drinks", "cold"), found: ["juice"] },
  { what: "ids", ask: () => products.getProductsByIds(["syrup", "milk"]), found: ["milk"] },
  { what: "no ids", ask: () => products.getProductsByIds([]), found: [] },
])("$what: $found", async ({ ask, found }) => {
  // The order counts, too: `toEqual` compares the lists place by place.
  expect((await ask()).map(({ _id }) => _id)).toEqual(found)
})

test("a scanned product is found by its whole barcode, as it is written", async () => {
  expect(await products.getProductByBarcode("ABC")).toMatchObject({
    name: "juice",
    category: { name: "Drinks" },
  })
  // Unlike the search by "BARCODE", this lookup compares with a plain `==`, so case matters.
  expect(await products.getProductByBarcode("abc")).toBeUndefined()
})

test.each([
  { stored: "012345678905", read: "0012345678905" },
  { stored: "0012345678905", read: "012345678905" },
])(
  "a product is found by its code, however the phone reads that: $stored as $read",
  async ({ stored, read }) => {
    const other = { active: true, createdAt: "1", updatedAt: "1" }
    const save = (_id: string, barcode: string) =>
      database().save("Product", { ...other, _id, name: _id, barcode })
    save("tea", stored)
    expect(await products.getProductByBarcode(read)).toMatchObject({ _id: "tea" })
    // Until here only the other form of the code was stored, and tea was found by it. Now coffee
    // has exactly the code that was read and must win, although tea is still there.
    save("coffee", read)
    expect(await products.getProductByBarcode(read)).toMatchObject({ _id: "coffee" })
    // Searches look for a part of the barcode, so the searched text must fit into the stored one:
    // "0012345678905" as read isn't contained in "012345678905".
    expect(stored).toContain(searchedBarcode(read))
  },
)

test("documents find a product that is sold no more, and nobody finds one that isn't there", async () => {
  // The lookup by id has no `active` condition, unlike the searches.
  expect(await products.getProductById("syrup")).toMatchObject({ active: false })
  await expect(products.getProductById("nobody")).rejects.toThrow("not-on-phone")
})
