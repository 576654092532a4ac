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

/** The products of a catalogue, each once, in the order of its rows. */
export const productsOf = (rows: CatalogueRows, query?: string) => {
  const db = database()
  const ids = db
    .select(rows, ["product_id"], "disabled == false DISTINCT(product_id)")
    .map(({ product_id }) => product_id ?? "")
  const products = new Map(
    db
      .list("Product", `_id IN $0${query ? ` AND ${query}` : ""}`, ids)
      .map((product) => [product._id, product]),
  )
  return ids.flatMap((id) => products.get(id) ?? [])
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
