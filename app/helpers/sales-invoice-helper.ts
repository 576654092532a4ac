import type { ValuesOf } from "../database/engine/types"
import { database, saveReceived, written } from "../database/records"
import { SalesHelper } from "./catalogue/sales-helper"

/** The catalogue, and the company's own layout of its invoices. Holds no state: make one where you need it. */
export class SalesInvoiceHelper extends SalesHelper {
  /** Replaces the whole layout: fields that the company has hidden are missing in the answer. */
  async updateCustomInvoice(fields: readonly ValuesOf<"CustomInvoice">[]) {
    await written((db) => {
      db.deleteAll("CustomInvoice")
      saveReceived(db, "CustomInvoice", fields)
    })
    return true
  }

  async getCustomInvoice() {
    return database().list("CustomInvoice", "visibility == true SORT(position ASC)").slice()
  }
}
