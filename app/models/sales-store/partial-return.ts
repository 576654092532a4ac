import { written } from "../../database/records"
import type { INVOICE } from "../../sales/invoice"
import type { ReturnedLine } from "../../sales/returned-document"
import { enqueue, formatRequestToRealm } from "../../services/offline/queue-storage"
import { refusedBefore } from "../../services/offline/refused-writes"
import { reporting } from "../../utils/failures"
import { generateSyncId } from "../../utils/ids"
import { showFailure } from "../../utils/toast"
import { getInitInvoiceHeader } from "./document-header"
import type { KeptBasket } from "./kept-basket"
import { momentOf } from "./submission"

/** A reference of an invoice's line may be the record itself. */
const idOf = (reference: string | { readonly _id?: string }) =>
  typeof reference === "string" ? reference : reference._id

/** The place of the invoice's line from which it comes back. */
const placeOf = (line: object) => (line as ReturnedLine).returned_from_item_index

type Refused = { readonly partially_returned_from?: string; readonly return_items: readonly object[] }

export const partialReturn = (self: KeptBasket) => ({
  /**
   * Gives back some of the open invoice. It gets no number, and leaves basket and van as they are. Answers whether it was
   * stored; what has become of it after that says `delivery`.
   */
  async submitReturnInvoice(document: INVOICE): Promise<boolean> {
    const { salesPaymentStore } = self.rootStore
    const [invoice] = salesPaymentStore.invoiceArrayById
    // Whoever is selected, it comes back from him who bought it.
    const { client_id, client_name } = invoice ?? {}
    const moment = momentOf(self, client_id)
    self.setDelivery(undefined)
    const submit = async () => {
      const { sync_id = generateSyncId(), ...header } = await getInitInvoiceHeader(self)
      const body = {
        ...document,
        ...header,
        ...(client_id && { client_id, client_name }),
        sync_id,
        // The document can bring another type along from whatever was made before.
        type: "invoice",
        status: "unpaid",
        ...moment,
        partially_returned_from: invoice?._id,
        partially_returned_from_serial_number: invoice?.serial_number,
        return_items: document.return_items.map((line) => ({
          ...line,
          variant: {
            ...line.variant,
            product_id: idOf(line.variant.product_id),
            variant_id: idOf(line.variant.variant_id),
          },
        })),
      }
      const places = document.return_items.map(placeOf)
      const { refused, accepted } = await refusedBefore(
        "fullinvoices",
        ({ partially_returned_from: from, return_items }: Refused) =>
          Boolean(from) &&
          from === invoice?._id &&
          return_items.some((line) => places.includes(placeOf(line))),
      )
      if (!accepted)
        await written((db) => {
          db.deleteAll("UnSynced", "sync_id IN $0", refused)
          enqueue(db, formatRequestToRealm(body, "fullinvoices", "fullinvoices"))
        })
      await reporting("sending a return", async () =>
        self.setDelivery(await salesPaymentStore.deliver(accepted ?? sync_id)),
      )
      return true
    }
    return self.following(submit).catch((error) => {
      showFailure(error, 2500)
      return false
    })
  },
})
