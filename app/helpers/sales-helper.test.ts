import type { Database } from "../database/engine/types"
import { openShop } from "./catalogue/testing"
import { SalesHelper } from "./sales-helper"

let db: Database
beforeEach(async () => {
  db = await openShop()
})

const inBasket = (qty: number, factor: number) => [
  { variant: { variant_id: "juice-1 l" }, qty, measureunit: { factor } },
]

test("the catalogue shows what is sold, by category and in its order; what has no category comes last", async () => {
  const titlesOf = async (structure: string) =>
    (await SalesHelper.getProducts(structure)).map(({ title, data }) => [
      title,
      ...data.map(({ _id }) => _id),
    ])
  expect(await titlesOf("msl")).toEqual([
    ["Dairy", "milk"],
    ["Drinks", "juice", "water"],
    ["Other", "gift"],
  ])
  expect(await titlesOf("inv")).toEqual([["Drinks", "juice"]])

  const [drinks] = await SalesHelper.getProducts("inv")
  // The search text includes the variant's barcode.
  const searchText = expect.stringContaining("\n123\n")
  expect(drinks?.data).toMatchObject([{ local_name: "", sku: "J-1", searchText }])
})

test.each([
  { title: "beside an empty basket", basket: [], left: 10 },
  { title: "beside 2 units of 3", basket: inBasket(2, 3), left: 4 },
  { title: "with all of it in the basket", basket: inBasket(10, 1), left: null },
  { title: "with more than that in the basket", basket: inBasket(1, 12), left: -2 },
])("of 10 in the van, $left are left $title", async ({ basket, left }) => {
  const lines = await SalesHelper.getProductVariants("juice", "inv", basket)
  expect(lines).toMatchObject([{ _id: "juice-1 l", stocks: left, invQty: 10, qty: 1, price: 1500 }])
})

test("a product to order has a line for each variant, in its own unit and with its tax", async () => {
  const [one, other] = await SalesHelper.getProductVariants("juice", "msl")
  expect(one).toMatchObject({
    ...{
      _id: "list juice-1 l",
      stocks: null,
      invQty: null,
      measureunit: { _id: "box" },
      tax: { rate: 0.16 },
    },
    variant: { variant_id: "juice-1 l", product_id: "juice", default: true, product_local_name: "" },
  })
  expect(other?.variant.name).toBe("2 l")
  expect(await SalesHelper.getProductVariants("milk", "msl")).toMatchObject([
    { measureunit: { _id: "piece" } },
  ])
})

test("a product without variants or without its own unit can't be opened, and says why", async () => {
  await expect(SalesHelper.getProductVariants("water", "msl")).rejects.toThrow("Error: No variants found")
  db.save("SalesMeasureUnit", { _id: "box", disabled: true })
  await expect(SalesHelper.getProductVariants("juice", "msl")).rejects.toThrow(
    "Error: No default measure units.",
  )
})

test("a client's prices come for the asked products alone", async () => {
  const item = (_id: string, product_id: string, pricelist_id = "retail", disabled = false) => ({
    ...{ _id, product_id, pricelist_id, disabled, variant_id: "v", price: 1, createdAt: "", updatedAt: "" },
  })
  db.saveAll("PricesListItem", [
    item("a", "juice"),
    item("b", "milk"),
    item("c", "milk", "wholesale"),
    item("d", "juice", "retail", true),
  ])
  const idsOf = async (...asked: Parameters<typeof SalesHelper.getProductPricesListItems>) =>
    (await SalesHelper.getProductPricesListItems(...asked)).map(({ _id }) => _id)
  expect(await idsOf("retail")).toEqual(["a", "b"])
  expect(await idsOf("retail", ["milk"])).toEqual(["b"])
  expect(await idsOf(undefined)).toEqual([])
})

describe("a kept basket", () => {
  const id = "client-invoiceinv"
  test("stays as it was left, and knows when the back office priced it", async () => {
    await SalesHelper.setIsCartChanged(id, true)
    await SalesHelper.setCartCalculatedAt(id)
    expect(db.list("SalesCart").length).toBe(0)

    await SalesHelper.storeBasketCart({ id, cart: '{"items":[],"return_items":[{}]}' })
    await SalesHelper.setCartCalculatedAt(id, 5)
    await SalesHelper.storeBasketCart({ id, cart: '{"items":[{}]}', isCartChanged: true })
    expect(await SalesHelper.getCartCalculatedAt(id)).toBe(5)
    expect(await SalesHelper.getIsCartChanged(id)).toBe(true)
    expect(await SalesHelper.getSalesBasket({ id })).toEqual({ items: [{}] })
  })

  test.each([
    ['{"items":[],"return_items":[{}]}', false],
    ['{"items":[]}', true],
    ['""', true],
    ["{}", true],
    ["not JSON", true],
  ])("%s is empty: %s", async (cart, isEmpty) => {
    await SalesHelper.storeBasketCart({ id, cart })
    expect(await SalesHelper.isBasketEmpty(id)).toBe(isEmpty)
  })
})
