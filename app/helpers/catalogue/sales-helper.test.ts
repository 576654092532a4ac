import { PriceListItems } from "../../database/records"
import { SalesInvoiceHelper } from "../sales-invoice-helper"
import { SalesHelper } from "./sales-helper"
import { openShop } from "./testing"

beforeEach(openShop)
const idsOf = (found: readonly { _id: string }[]) => found.map(({ _id }) => _id)

test("what can be ordered comes in its order, what lies in the van as it lies there", async () => {
  expect(idsOf(await SalesHelper.getProductByKey("proforma"))).toEqual([
    "gift",
    "syrup",
    "milk",
    "water",
    "juice",
  ])
  expect(idsOf(await SalesHelper.getProductByKey("invoice"))).toEqual(["juice"])
})

test("products are narrowed by category and by part of it", async () => {
  const products = await SalesHelper.getAllMslProducts()
  expect(await SalesHelper.getProductsByCategoryId(products, "All")).toEqual(products)
  expect(await SalesHelper.getProductsByCategoryId(products, "ALL")).toEqual([])
  expect(idsOf(await SalesHelper.getSubCategoryByCategorId(products, "drinks"))).toEqual(["cold"])
  const cold = await SalesHelper.getProductsByCategoryIdAndSubCategoryId(products, "drinks", "cold")
  expect(idsOf(cold)).toEqual(["juice"])
})

test("each catalogue has lines of its own", async () => {
  const product = ["juice", "Juice", "vat", "box"] as const
  expect(await SalesHelper.getProductsMsl(...product)).toMatchObject([
    { _id: "list juice-1 l", qty: 0, tax: { _id: "vat" }, measureunit: { factor: 12 } },
    { _id: "list juice-2 l" },
  ])
  expect(await SalesHelper.getVariantsByKey("proforma", ...product)).toMatchObject([{ qty: 1 }, { qty: 1 }])
  expect(await SalesHelper.getVariantsByKey("invoice", ...product)).toMatchObject([
    { qty: 0, isOrginal: true, variant: { maxQty: 10, invId: "juice-1 l", product_name: "Juice" } },
  ])
  // Neither an unknown product nor a disabled unit is a failure.
  expect(await SalesHelper.getProductsMsl("nothing", "")).toEqual([])
  expect(await SalesHelper.getProductsMsl("milk", "Milk", null, "old")).toMatchObject([
    { measureunit: undefined },
  ])
})

test("units are those in use, also where somebody asks for more", async () => {
  const base = await SalesHelper.getVariantMeasureUnit("parent == $0 OR parent == null", [""])
  expect(idsOf(base)).toEqual(["piece"])
  expect(idsOf(await SalesInvoiceHelper.getVariantMeasureUnit())).toEqual(["box", "piece"])
})

test("a price list has all of its items, once there was a pull", async () => {
  await expect(SalesHelper.getProductPricesListItems("retail")).rejects.toThrow()
  const item = { _id: "a", product_id: "p", variant_id: "v", price: 1, createdAt: "", updatedAt: "" }
  await new PriceListItems([{ ...item, pricelist_id: "retail", disabled: true }]).updateRealm()
  expect(idsOf(await SalesHelper.getProductPricesListItems("retail"))).toEqual(["a"])
})

test("the invoice layout shows its visible fields in their order", async () => {
  const field = (_id: string, position: number, visibility = true) => ({
    ...{ _id, position, visibility, name: _id, key: _id, description: "" },
  })
  const invoices = new SalesInvoiceHelper()
  await invoices.updateCustomInvoice([field("total", 5), field("hidden", 2, false), field("tax", 1)])
  expect(idsOf(await invoices.getCustomInvoice())).toEqual(["tax", "total"])
  // A field that the company has hidden is missing in the answer, and isn't printed any more.
  await invoices.updateCustomInvoice([field("total", 5)])
  expect(idsOf(await invoices.getCustomInvoice())).toEqual(["total"])
})
