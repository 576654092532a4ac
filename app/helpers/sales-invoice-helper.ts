import type { ValuesOf } from "../database/engine/types"
import { CustomInvoiceCollection, database } from "../database/records"
import { attempt } from "./attempt"
import { SalesHelper } from "./catalogue/sales-helper"

/** The catalogue, and the company's own layout of its invoices. Holds no state: make one where you need it. */
export class SalesInvoiceHelper extends SalesHelper {
  /** A field that can't be stored costs the layout none of the others. */
  async updateCustomInvoice(fields: readonly ValuesOf<"CustomInvoice">[]) {
    for (const field of fields)
      await attempt(() => new CustomInvoiceCollection(field).updateRealm(), undefined)
    return true
  }

  async getCustomInvoice() {
    return database().list("CustomInvoice", "visibility == true SORT(position ASC)").slice()
  }
}
