import { plainCopy } from "../database/engine/records"
import type { Database, RecordOf } from "../database/engine/types"
import { database, written } from "../database/records"
import { attempt } from "./attempt"

/** One count of a product. Numbers are kept as they were typed; "-1" stands for an empty field. */
export type AuditCard = Omit<RecordOf<"ProductInventory">, "note" | "photo"> & { note: string; photo: string }
type AuditedProduct = { _id: string; _inv: readonly AuditCard[]; created_at: number }

const audited = () => database().list("ProductsInventory")
const cardsOf = ({ _inv }: RecordOf<"ProductsInventory">): AuditCard[] =>
  plainCopy(_inv).map((card) => ({ ...card, note: card.note ?? "", photo: card.photo ?? "" }))

/** Deletes the counts of these products, as part of a transaction. Without ids, deletes all counts. */
export const forgetAudit = (db: Database, productIds?: readonly string[]) => {
  if (!productIds) {
    db.deleteAll("ProductsInventory")
    db.deleteAll("ProductInventory")
    return
  }
  db.deleteAll("ProductsInventory", "_id IN $0", productIds)
  db.deleteAll("ProductInventory", "product_id IN $0", productIds)
}

/** The counts of an audit that isn't submitted yet. They belong to the running visit. Holds no state. */
export class ProductInventoryHelper {
  /** Replaces all counts of the product. */
  async addOrUpdateProductsInventory(product: AuditedProduct) {
    await written((db) => {
      forgetAudit(db, [product._id])
      db.save("ProductsInventory", product)
    })
  }

  /** The products that were counted, with the number of their counts. */
  getProductInventories() {
    return attempt(
      () =>
        audited()
          .map(({ _id, _inv, created_at }) => ({ _id, totalInv: _inv.length, created_at: created_at ?? 0 }))
          .filter(({ totalInv }) => totalInv > 0),
      [],
    )
  }

  getProductInventoriesById(productId: string) {
    return attempt((): AuditCard[] => {
      const product = database().get("ProductsInventory", productId)
      return product ? cardsOf(product) : []
    }, [])
  }

  async getAllInventories() {
    return audited().map((product) => ({
      product: product._id,
      inventories: cardsOf(product),
      created_at: product.created_at ?? 0,
    }))
  }

  isThereOpenAudit() {
    return attempt(
      () =>
        audited()
          .map(({ _inv }) => _inv.length)
          .some(Boolean),
      false,
    )
  }

  async deleteProductInventory() {
    await written((db) => forgetAudit(db))
  }

  async deleteProductInventoryBy(productId: string) {
    await written((db) => forgetAudit(db, [productId]))
  }
}
