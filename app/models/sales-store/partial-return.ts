import { written } from "../../database/records"
import type { INVOICE } from "../../sales/invoice"
import { enqueue, formatRequestToRealm } from "../../services/offline/queue-storage"
import { reporting } from "../../utils/failures"
import { generateSyncId } from "../../utils/ids"
import { showFailure } from "../../utils/toast"
import { getInitInvoiceHeader } from "./document-header"
import type { KeptBasket } from "./kept-basket"
import { momentOf } from "./submission"

/** A reference of an invoice's line may be the record itself. */
const idOf = (reference: string | { readonly _id?: string }) =>
  typeof reference === "string" ? reference : reference._id

export const partialReturn = (self: KeptBasket) => ({
  /**
   * Gives back some of the open invoice. It gets no number, and leaves basket and van as they are. Answers whether it was
   * stored; what has become of it after that says `delivery`.
   */
  async submitReturnInvoice(document: INVOICE): Promise<boolean> {
    const { salesPaymentStore, synchronizationStore } = self.rootStore
    const [invoice] = salesPaymentStore.invoiceArrayById
    self.setDelivery(undefined)
    const submit = async () => {
      const { sync_id = generateSyncId(), ...header } = await getInitInvoiceHeader(self)
      const body = {
        ...document,
        ...header,
        sync_id,
        // Whatever was made before.
        type: "invoice",
        status: "unpaid",
        ...momentOf(self),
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
      await written((db) => enqueue(db, formatRequestToRealm(body, "fullinvoices", "fullinvoices")))
      await reporting("sending a return", async () => {
        self.setDelivery(await synchronizationStore.deliver(sync_id))
        await salesPaymentStore.getClientBalanceCounters()
      })
      return true
    }
    return self.following(submit).catch((error) => {
      showFailure(error, 2500)
      return false
    })
  },
})
