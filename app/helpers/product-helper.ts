import { constants } from "../constants"
import { plainCopy } from "../database/engine/records"
import type { QueryArgument, RecordOf, ValuesOf } from "../database/engine/types"
import { database, ProductCollection, storeReceived } from "../database/records"
import { turns } from "../platform/background-task"
import { findByBarcode } from "../utils/barcodes"
import { missing } from "../utils/missing"
import { renderName, searchable } from "../utils/text"
import { attempt } from "./attempt"
import { isWritten } from "./is-written"

/** A copy of a product with all linked records, which later writes don't change. */
export type PlainProduct = RecordOf<"Product">

/** Whether the id stands for all categories. Some screens pass the Arabic word. */
const isAll = (id: string) => id === constants.ALL || id === "الجميع"

const copied = <Value, Otherwise>(value: Value, otherwise: Otherwise) => {
  try {
    return plainCopy(value) ?? otherwise
  } catch {
    return otherwise
  }
}

const plainProducts = (products: Iterable<PlainProduct>) => copied([...products], [])

const sold = () => database().list("Product", "active == true")

/**
 * Finds products that are sold. Never put values into a condition: pass them to the `bound` that it is given.
 */
const findActive = (...conditions: ((bound: (value: QueryArgument) => string) => string | false)[]) =>
  attempt(() => {
    const values: QueryArgument[] = []
    const bound = (value: QueryArgument) => `$${values.push(value) - 1}`
    const query = ["active == true", ...conditions.map((condition) => condition(bound))].filter(Boolean)
    return plainProducts(database().list("Product", query.join(" AND "), ...values))
  }, [])

type Condition = Parameters<typeof findActive>[0]
const inCategory =
  (categoryId?: string | null): Condition =>
  (bound) =>
    !!categoryId && !isAll(categoryId) && `category._id == ${bound(categoryId)}`
const inSubCategory =
  (subCategoryId?: string | null): Condition =>
  (bound) =>
    !!subCategoryId && !isAll(subCategoryId) && `ANY sub_category._id == ${bound(subCategoryId)}`

/** The fields that a list of products shows or searches. */
const drawn = ["_id", "name", "local_name", "description", "barcode", "sku", "product_img"] as const
export type DrawnProduct = Pick<PlainProduct, (typeof drawn)[number]> & { readonly searchText: string }

/** The products on the phone. Holds no state: make one where you need it. */
export class ProductHelper {
  /** For long lists: all products that are sold, or those of a category, without their linked records. */
  async getDrawnProducts(categoryId?: string | null, subCategoryId?: string | null): Promise<DrawnProduct[]> {
    const isNarrowed = !!categoryId && !isAll(categoryId)
    const isNarrowest = isNarrowed && !!subCategoryId && !isAll(subCategoryId)
    const query = `active == true${isNarrowed ? " AND category._id == $0" : ""}${isNarrowest ? " AND ANY sub_category._id == $1" : ""}`
    const values = [categoryId, subCategoryId].slice(0, Number(isNarrowed) + Number(isNarrowest)) as string[]
    const products: DrawnProduct[] = []
    const turn = turns()
    for (const product of database().select("Product", drawn, query, ...values)) {
      const { name, local_name, barcode, sku } = product
      // A searched text never contains a new line, so it can't match across two fields.
      const searchText = searchable([name, barcode, sku, local_name].join("\n"))
      products.push(Object.assign(product, { searchText }))
      if (turn.isOver()) await turn.next()
    }
    return products
  }

  /** The sub-categories of a category that its products have, each once. */
  async getSubCategoriesOf(categoryId: string) {
    const found = new Map<string, RecordOf<"ProductSubCategory">>()
    const ofCategory = "active == true AND category._id == $0"
    for (const { sub_category } of database().select("Product", ["sub_category"], ofCategory, categoryId)) {
      for (const sub of sub_category) {
        if (sub.parent_id === categoryId && !found.has(sub._id)) found.set(sub._id, plainCopy(sub))
      }
    }
    return [...found.values()]
  }

  convertSubCategoriesToJSObjects(subCategories: readonly RecordOf<"ProductSubCategory">[]) {
    return copied([...subCategories], [])
  }

  convertCategoryToJSObject(category: RecordOf<"ProductCategory"> | null) {
    return copied(category, {})
  }

  convertProductsListToJSArray = plainProducts

  /** The products that are sold. There can be thousands, so each one is read only when it is accessed. */
  async listProducts() {
    return sold()
  }

  async getAllProducts() {
    return plainProducts(sold())
  }

  /** Whether the phone has the product or, without an id, any product that is sold. */
  async has(_id?: string | null) {
    return _id === undefined
      ? database().list("Product", "active == true").length > 0
      : !!_id && !!database().get("Product", _id)
  }

  /** The name of a product in the language of the screen; empty if the product isn't on the phone. */
  nameOf(_id: string) {
    const product = database().get("Product", _id)
    return renderName(product?.name, product?.local_name)
  }

  /** Also finds a product that isn't sold any more: documents may still refer to it. */
  async getProductById(_id: string) {
    const product = database().get("Product", _id)
    if (!product) throw missing("product")
    return new ProductCollection(product)
  }

  /** By a part of the name, the barcode or the SKU. */
  searchAdvanceProducts(text: string) {
    return findActive((bound) => {
      const wanted = bound(text)
      return `(name CONTAINS[c] ${wanted} OR barcode CONTAINS[c] ${wanted} OR sku CONTAINS[c] ${wanted})`
    })
  }

  /** By a part of the name, or with another `kind` by the whole barcode. */
  searchProducts(text: string, kind = "PRODUCT", categoryId?: string | null, subCategoryId?: string | null) {
    return findActive(
      (bound) => (kind === "PRODUCT" ? `name CONTAINS[c] ${bound(text)}` : `barcode ==[c] ${bound(text)}`),
      inCategory(categoryId),
      inSubCategory(subCategoryId),
    )
  }

  /**
   * The records themselves, so that others can link them. Products that aren't sold any more are left out.
   */
  getProductsByIds(ids: readonly string[]) {
    return attempt(
      () => (ids.length ? database().list("Product", "active == true AND _id IN $0", ids).slice() : []),
      [],
    )
  }

  getProductByBarcode(barcode: string) {
    return attempt(() => {
      const withCode = (code: string) =>
        database().list("Product", "active == true AND barcode == $0", code).at(0)
      return plainCopy(findByBarcode(barcode, withCode))
    }, [])
  }

  addProductsToRealm(products: readonly ValuesOf<"Product">[]) {
    return attempt(async () => {
      await storeReceived("Product", products)
      return true
    }, false)
  }

  filterProducts(categoryId: string, subCategoryId?: string | null) {
    if (isAll(categoryId)) return findActive()
    return findActive((bound) => `category._id == ${bound(categoryId)}`, inSubCategory(subCategoryId))
  }

  delete() {
    return isWritten((db) => db.deleteAll("Product"))
  }
}
