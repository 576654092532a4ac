import type { QueryArguments, ValuesOf } from "../database/engine/types"
import { database, storeReceived } from "../database/records"

/** The sizes and flavours in which products come. Holds no state: make one where you need it. */
export class ProductVariantHelper {
  insertOrUpdateProuductVariants(variants: readonly ValuesOf<"ProductVariant">[]) {
    return storeReceived("ProductVariant", variants)
  }

  /**
   * There can be thousands, so each one is read only when it is accessed. Values from outside are never part
   * of the query: write "$0", "$1" … there and pass them as `values`.
   */
  async getProuductVariants(query = "", values: QueryArguments = []) {
    return database().list("ProductVariant", query, ...values)
  }
}
