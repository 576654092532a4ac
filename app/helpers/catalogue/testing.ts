import type { ValuesOf } from "../../database/engine/types"
import { openTestDatabase } from "../../database/testing"

const dates = { createdAt: "1", updatedAt: "1" }
const variant = (product: string, name: string, more: ValuesOf<"ProductVariant"> = {}) => ({
  ...{ _id: `${product}-${name}`, product, name, price: 1500, default: false, disabled: false },
  ...more,
})

const drinks = { _id: "drinks", name: "Drinks", position: 2 }
const dairy = { _id: "dairy", name: "Dairy", position: 1 }
const cold = { _id: "cold", name: "Cold", parent_id: "drinks", ...dates }

const product = (_id: string, more: ValuesOf<"Product">): ValuesOf<"Product"> => ({
  ...{ _id, name: _id, active: true, ...dates },
  ...more,
})

/** Stores a small catalogue: products for sale, stock in the van, and products that aren't sold any more. */
export const openShop = async () => {
  const db = await openTestDatabase()
  db.saveAll("Product", [
    product("juice", {
      ...{ category: drinks, sub_category: [cold], position: 3, barcode: "ABC", sku: "J-1", local_name: " " },
      ...{ sv_tax: "vat", sv_measureUnit: "box" },
      variants: [variant("juice", "1 l", { default: true, barcode: "123" }), variant("juice", "2 l")],
    }),
    product("milk", { category: dairy, position: 1, variants: [variant("milk", "1 l")], local_name: "حليب" }),
    product("water", {
      category: drinks,
      position: 2,
      variants: [variant("water", "old", { disabled: true })],
    }),
    product("gift", { category: null, variants: [variant("gift", "one")] }),
    product("syrup", { category: drinks, active: false, variants: [variant("syrup", "1 l")] }),
  ])
  const variants = db.list("ProductVariant").slice()
  db.saveAll(
    "MslSale",
    variants.map(({ _id, product }) => ({ _id: `list ${_id}`, product_id: product, variant_id: _id })),
  )
  const inVan = (variant_id: string, qty: number) => ({
    _id: variant_id,
    variant_id,
    product_id: "juice",
    qty,
  })
  db.saveAll("SalesInventory", [inVan("juice-1 l", 10), { ...inVan("juice-2 l", 5), disabled: true }])
  db.save("SalesTax", { _id: "vat", rate: 0.16, type: "additive" })
  db.saveAll("SalesMeasureUnit", [
    { _id: "box", name: "Box", factor: 12, parent: "piece" },
    { _id: "piece", name: "Piece", factor: 1, parent: "" },
    { _id: "old", name: "Sack", factor: 50, disabled: true },
  ])
  return db
}
