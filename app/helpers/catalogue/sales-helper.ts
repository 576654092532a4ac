import { plainCopy } from "../../database/engine/records"
import type { QueryArguments, RecordOf } from "../../database/engine/types"
import { database, PriceListItems, PricesList, written } from "../../database/records"
import { missing } from "../../utils/missing"
import { wrapping } from "../attempt"
import { forgetMasterData } from "../master-data-helpers"
import { keepBasket } from "../sales-helper"
import {
  defaultUnitsOf,
  described,
  listedIds,
  productsWith,
  rowsForSale,
  taxOf,
  uncounted,
  unitsFor,
} from "./for-sale"

export type ListedProduct = ReturnType<typeof listed>
type SubCategory = ListedProduct["sub_category"][number]
type Variant = RecordOf<"ProductVariant">
type Tax = RecordOf<"SalesTax">
type StockedVariant = RecordOf<"SalesInventory"> & { readonly variant: Variant }

/** The option for all categories, or for all sub-categories. */
const ALL = "All"

const listedFields = [
  ...(["_id", "name", "local_name", "position", "createdAt", "updatedAt", "barcode", "description"] as const),
  ...(["product_img", "sku", "sv_tax", "sv_measureUnit", "category", "sub_category"] as const),
  ...(["frozen_pre_sales", "frozen_sales"] as const),
] as const

const listed = (product: Pick<RecordOf<"Product">, (typeof listedFields)[number]>) => ({
  ...product,
  active: true,
  category: { _id: product.category?._id ?? "", name: product.category?.name ?? "" },
  sub_category: plainCopy(product.sub_category),
})

/** A basket line with the fields that all catalogues have. */
const lineOf = (
  { _id, variant }: { readonly _id: string; readonly variant: Variant },
  productName: string,
  tax: Tax | undefined,
  measureunit: RecordOf<"SalesMeasureUnit"> | undefined,
) => ({
  ...uncounted,
  _id,
  variant_id: variant._id,
  price: variant.price,
  backupPrice: variant.price,
  tax,
  measureunit,
  variant: { ...described(variant), product_name: productName, listed_price: variant.price },
})

type ProductKeys = [productId: string, productName: string, taxId?: string | null, unitId?: string | null]

const linesFrom = async <Rows extends "MslSale" | "SalesInventory", Line>(
  source: Rows,
  [productId, productName, taxId, unitId]: ProductKeys,
  completed: (line: ReturnType<typeof lineOf>, row: RecordOf<Rows> & { readonly variant: Variant }) => Line,
) => {
  const rows = rowsForSale(source, productId)
  const tax = await taxOf(taxId)
  const [unit] = defaultUnitsOf(unitId)
  return rows.map((row) => completed(lineOf(row, productName, tax, unit), row))
}

/**
 * The catalogue of the stores for orders, payments, unloads and audits. The sales store has one of its own.
 */
// biome-ignore lint/complexity/noStaticOnlyClass: the helper of the invoices inherits it
export class SalesHelper {
  static getAllMslProducts() {
    return wrapping(() =>
      productsWith(listedIds("MslSale"), listedFields)
        .map(listed)
        .sort((one, other) => one.position - other.position),
    )
  }

  static getInventoryProducts() {
    return wrapping(() => productsWith(listedIds("SalesInventory"), listedFields).map(listed))
  }

  static getProductByKey(key: string) {
    return key === "invoice" ? SalesHelper.getInventoryProducts() : SalesHelper.getAllMslProducts()
  }

  static getProductsMsl(...product: ProductKeys) {
    return wrapping(() =>
      linesFrom("MslSale", product, (line, { variant }) => ({
        ...line,
        qty: 0,
        variant: {
          ...line.variant,
          local_name: variant.local_name || null,
          position: variant.position,
          product_id: variant.product,
        },
      })),
    )
  }

  static getProductsMslVariants(...product: ProductKeys) {
    return wrapping(() =>
      linesFrom("MslSale", product, (line, { variant }) => ({
        ...line,
        qty: 1,
        variant: { ...line.variant, local_name: variant.local_name, product_id: variant.product },
      })),
    )
  }

  static getProductsInventoryVariants(...product: ProductKeys) {
    return wrapping(() =>
      linesFrom("SalesInventory", product, (line, { _id, qty, variant }) => ({
        ...line,
        qty: 0,
        isOrginal: true,
        variant: {
          ...line.variant,
          invId: _id,
          maxQty: qty,
          uuid: variant.uuid,
          local_name: variant.local_name,
          position: variant.position,
          product_id: product[0],
        },
      })),
    )
  }

  static getVariantsByKey(key: string, ...product: ProductKeys) {
    return key === "invoice"
      ? SalesHelper.getProductsInventoryVariants(...product)
      : SalesHelper.getProductsMslVariants(...product)
  }

  /** The line of a product that a promotion gives. */
  static variantSerializer(
    { variant, ...row }: StockedVariant,
    tax: Tax | Record<string, never> | undefined,
    index: number,
  ) {
    return {
      ...uncounted,
      _id: row._id,
      variant_id: variant._id,
      price: variant.price,
      uniqueId: `${variant.name}${index}`,
      isPromoProduct: true,
      tax: tax && "_id" in tax ? tax : undefined,
      qty: 0,
      availabelStockQty: row.qty,
      measureunit: { parent: null, name: "piece", factor: 1 },
      variant: {
        ...described(variant),
        local_name: variant.local_name,
        product_name: row.product_name,
        product_id: row.product_id,
        maxQty: row.qty,
        invId: row._id,
        listed_price: row.listed_price,
      },
    }
  }

  static getProductsCategorys() {
    return wrapping(() => database().list("ProductCategory").slice())
  }

  static async getProductsByCategoryId(products: readonly ListedProduct[], categoryId: string) {
    return products.filter(({ category }) => categoryId === ALL || category._id === categoryId)
  }

  static async getSubCategoryByCategorId(products: readonly ListedProduct[], categoryId: string) {
    const found = new Map<string, SubCategory>()
    for (const sub of products.flatMap(({ sub_category }) => sub_category)) {
      if (sub.parent_id === categoryId && !found.has(sub._id)) found.set(sub._id, sub)
    }
    return [...found.values()]
  }

  static async getProductsByCategoryIdAndSubCategoryId(
    products: readonly ListedProduct[],
    categoryId: string,
    subCategoryId: string,
  ) {
    if (subCategoryId === ALL) return SalesHelper.getProductsByCategoryId(products, categoryId)
    return products.filter(
      ({ category, sub_category }) =>
        category._id === categoryId && sub_category.some(({ _id }) => _id === subCategoryId),
    )
  }

  static getProductsTaxes(taxId?: string | null) {
    return taxOf(taxId)
  }

  /** Values from outside are never part of the query: write "$0", "$1" … there and pass them as `values`. */
  static getVariantMeasureUnit(query = "", values: QueryArguments = []) {
    return wrapping(() => unitsFor(`disabled == false${query && ` AND (${query})`}`, values))
  }

  static getProductPricesList() {
    return wrapping(async () => (await new PricesList().get()).prices.prices.slice())
  }

  static getProductPricesListItems(priceListId: string) {
    return wrapping(async () => {
      const { priceListItems } = await new PriceListItems().get()
      return priceListItems.filtered("pricelist_id == $0", priceListId).map(({ disabled, ...item }) => item)
    })
  }

  static storeSalesCart({ data }: { readonly data: string }) {
    return wrapping(async () => {
      await written((db) => keepBasket(db, { id: "cart", cart: data }))
      return true
    })
  }

  static getSalesCart() {
    return wrapping(() => {
      const stored = database().get("SalesCart", "cart")
      if (!stored) throw missing("stored cart")
      return stored.cart === "" ? "" : JSON.parse(stored.cart)
    })
  }

  static delete() {
    return wrapping(forgetMasterData)
  }
}
