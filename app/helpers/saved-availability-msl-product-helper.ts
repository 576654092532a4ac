import { plainCopy } from "../database/engine/records"
import type { RecordOf } from "../database/engine/types"
import { database } from "../database/records"
import { findByBarcode } from "../utils/barcodes"
import { missing } from "../utils/missing"
import { searchTermInValue } from "../utils/text"
import { attempt } from "./attempt"
import { isWritten } from "./is-written"
import { ProductHelper } from "./product-helper"

export type SavedMslProduct = RecordOf<"SavedAvailabilityMslProduct">

/** The products of a visit's must-stock lists, with what is available. Holds no state: make one where you need it. */
export class SavedAvailabilityMslProductHelper {
  getAvailabilityMslProducts(mslId: string): Promise<SavedMslProduct[]> {
    return attempt(() => plainCopy(database().get("SavedAvailabilityMsl", mslId)?.product_ids ?? []), [])
  }

  /** The product's own name, which can be Arabic: a list has only one name for each product. */
  shownName({ _id, name }: Pick<SavedMslProduct, "_id" | "name">) {
    return new ProductHelper().nameOf(_id ?? "") || name
  }

  async searchAvilableProducts(text: string, mslId: string) {
    const products = await this.getAvailabilityMslProducts(mslId)
    // The representative types the name on the screen, which can differ from the list's.
    return products.filter((product) =>
      [product.name, this.shownName(product)].some((name) => searchTermInValue(name, text)),
    )
  }

  /** Marks the first product with this code as available. Returns its `created_id`, or null without one. */
  async avilableProductsbyBarCode(code: string, mslId: string) {
    const products = await this.getAvailabilityMslProducts(mslId)
    const scanned = findByBarcode(code, (wanted) => products.find(({ barcode }) => barcode === wanted))
    return scanned && (await this.toggleAvailableProduct(scanned.created_id, true))
      ? scanned.created_id
      : null
  }

  toggleAvailableProduct(created_id: string, is_available: boolean) {
    return isWritten((db) => {
      if (!db.get("SavedAvailabilityMslProduct", created_id)) throw missing("product of the visit")
      db.save("SavedAvailabilityMslProduct", { created_id, is_available })
    })
  }
}
