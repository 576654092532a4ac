import type { QueryArguments, RecordOf } from "../../database/engine/types"
import { database } from "../../database/records"
import { attempt } from "../attempt"

/** Where a catalogue takes its products from: the must-stock lists, or the van. */
export type CatalogueRows = "MslSale" | "SalesInventory"

type RowForSale<Rows extends CatalogueRows> = RecordOf<Rows> & {
  readonly variant: RecordOf<"ProductVariant">
}

/** What can be sold of a product: its rows in a catalogue, each with its variant. */
export const rowsForSale = <Rows extends CatalogueRows>(rows: Rows, productId: string) => {
  const db = database()
  const found = db.list(rows, "product_id == $0 AND disabled == false", productId).toArray()
  const ids = found.map(({ variant_id }) => variant_id)
  const variants = new Map(
    db
      .list("ProductVariant", "disabled == false AND _id IN $0", ids)
      .map((variant) => [variant._id, variant]),
  )
  return found.flatMap((row): RowForSale<Rows>[] => {
    const variant = variants.get(row.variant_id)
    return variant ? [{ ...row, variant }] : []
  })
}

/** The products of a catalogue, each once, in the order of its rows. What they link is read when somebody looks at it. */
export const productsOf = <Field extends keyof RecordOf<"Product">>(
  rows: CatalogueRows,
  fields: readonly Field[],
  query = "",
) => {
  const db = database()
  const named = db.select(rows, ["product_id"], "disabled == false").slice()
  const ids = [...new Set(named.map(({ product_id }) => product_id ?? ""))]
  const found = db.select("Product", ["_id", ...fields], `_id IN $0${query}`, ids).slice()
  const products = new Map(found.map((product) => [product._id, product]))
  return ids.flatMap((id) => products.get(id) ?? [])
}

const searched = ["name", "local_name", "barcode", "sku"] as const

/** For each product all in which a person looks for it, also of its variants, in small letters. */
export const searchTextsOf = (
  products: readonly Pick<RecordOf<"Product">, "_id" | (typeof searched)[number]>[],
) => {
  // Nobody types a new line, so that no text runs from one into the next.
  const textOf = (record: Pick<RecordOf<"Product">, (typeof searched)[number]>) =>
    `${record.name}\n${record.local_name ?? ""}\n${record.barcode ?? ""}\n${record.sku ?? ""}\n`
  const texts = new Map(products.map((product) => [product._id, textOf(product)]))
  for (const variant of database()
    .select("ProductVariant", ["product", ...searched])
    .slice()) {
    const text = texts.get(variant.product)
    if (text !== undefined) texts.set(variant.product, text + textOf(variant))
  }
  return products.map(({ _id }) => (texts.get(_id) ?? "").toLowerCase())
}

/** Nothing for a product without tax, and for a tax that isn't on the phone. */
export const taxOf = (taxId?: string | null) =>
  attempt(() => database().get("SalesTax", taxId ?? ""), undefined)

export const unitsFor = (query: string, values: QueryArguments = []) =>
  database()
    .list("SalesMeasureUnit", query, ...values)
    .toArray()

/** Some back offices leave the parent of a base unit out, others send an empty text. */
const baseUnits = "disabled == false AND (parent == null OR parent == '')"

/** The units in which a product is sold at first: its own one, else the base units. */
export const defaultUnitsOf = (unitId?: string | null) =>
  unitId ? unitsFor("disabled == false AND _id == $0", [unitId]) : unitsFor(baseUnits)

/** The prices of a list, in all or for some products. */
export const priceItemsOf = (
  priceListId: string | null | undefined,
  query: string,
  productIds?: readonly string[],
) =>
  database()
    .list(
      "PricesListItem",
      `pricelist_id == $0 AND ${query}${productIds ? " AND product_id IN $1" : ""}`,
      priceListId ?? "",
      productIds ?? [],
    )
    .toArray()
