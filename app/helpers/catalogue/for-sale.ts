import type { QueryArguments, RecordOf } from "../../database/engine/types"
import { database } from "../../database/records"
import { searchable } from "../../utils/text"
import { attempt } from "../attempt"

/** Where a catalogue takes its products from: the must-stock lists, or the van. */
export type CatalogueRows = "MslSale" | "SalesInventory"

type RowForSale<Rows extends CatalogueRows> = RecordOf<Rows> & {
  readonly variant: RecordOf<"ProductVariant">
}

/** The variants of a product that can be sold: its rows in a catalogue, each with its variant. */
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

/** The ids of the products in a catalogue, each once, in the order of its rows. */
export const listedIds = (rows: CatalogueRows) => {
  const listed = database().select(rows, ["product_id"], "disabled == false").slice()
  return [...new Set(listed.map(({ product_id }) => product_id ?? ""))]
}

/** The products with these ids, in this order. Linked records are read when they are first accessed. */
export const productsWith = <Field extends keyof RecordOf<"Product">>(
  ids: readonly string[],
  fields: readonly Field[],
  query = "",
) => {
  const found = database()
    .select("Product", ["_id", ...fields], `_id IN $0${query}`, ids)
    .slice()
  const products = new Map(found.map((product) => [product._id, product]))
  return ids.flatMap((id) => products.get(id) ?? [])
}

const searched = ["name", "local_name", "barcode", "sku"] as const
type Searched = Pick<RecordOf<"Product">, (typeof searched)[number]>

// A searched text never contains a new line, so it can't match across two fields.
const textOf = ({ name, local_name, barcode, sku }: Searched) =>
  `${name}\n${local_name ?? ""}\n${barcode ?? ""}\n${sku ?? ""}\n`

/** Adds to each product the text in which it is searched: its names and codes and those of its variants. */
export const withSearchTexts = <Product extends Searched & { readonly _id: string }>(
  products: readonly Product[],
) => {
  const ids = products.map(({ _id }) => _id)
  const texts = new Map<string, string>()
  for (const variant of database()
    .select("ProductVariant", ["product", ...searched], "product IN $0", ids)
    .slice())
    texts.set(variant.product, (texts.get(variant.product) ?? "") + textOf(variant))
  return products.map((product) => {
    const searchText = searchable(textOf(product) + (texts.get(product._id) ?? ""))
    return Object.assign(product, { searchText })
  })
}

/** Undefined for a product without tax, and for a tax that isn't on the phone. */
export const taxOf = (taxId?: string | null) =>
  attempt(() => database().get("SalesTax", taxId ?? ""), undefined)

export const unitsFor = (query: string, values: QueryArguments = []) =>
  database()
    .list("SalesMeasureUnit", query, ...values)
    .toArray()

/** Some back offices leave the parent of a base unit out, others send an empty text. */
const baseUnits = "disabled == false AND (parent == null OR parent == '')"

/** The units that are offered first for a product: its own unit, or else the base units. */
export const defaultUnitsOf = (unitId?: string | null) =>
  unitId ? unitsFor("disabled == false AND _id == $0", [unitId]) : unitsFor(baseUnits)

/** The prices of a price list, for all products or only some. */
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

/** The amounts of a line before they are calculated. */
export const uncounted = {
  dex: 0,
  base_unit_qty: 0,
  discounted_price: 0,
  discount_value: 0,
  tax_amount: 0,
  tax_total: 0,
  gross_value: 0,
  line_total: 0,
  total_before_tax: 0,
  overwritePrice: null as number | null,
}

/** The fields of a variant that lines have in every catalogue. */
export const described = ({
  _id,
  name,
  sku,
  barcode,
  weight,
  length,
  width,
  height,
  disabled,
}: RecordOf<"ProductVariant">) => ({
  _id,
  variant_id: _id,
  variant_name: name,
  name,
  sku,
  barcode,
  weight,
  length,
  width,
  height,
  disabled,
})
