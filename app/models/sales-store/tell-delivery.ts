import { type TxKey, translate } from "../../i18n"
import { showToast } from "../../utils/toast"
import type { Delivery } from "../synchronization-store/synchronization-store"

type Document = "invoice" | "return" | "order"
type Told = Record<Delivery["state"] | "refused", TxKey>

const texts = {
  invoice: {
    accepted: "invoiceReturnScreen.invoiceSuccess",
    waiting: "invoiceReturnScreen.invoiceSaved",
    "not stored": "invoiceReturnScreen.invoiceFail",
    refused: "invoiceReturnScreen.invoiceRefused",
  },
  return: {
    accepted: "invoiceReturnScreen.returnSuccess",
    waiting: "invoiceReturnScreen.returnSaved",
    "not stored": "invoiceReturnScreen.returnFail",
    refused: "invoiceReturnScreen.returnRefused",
  },
  order: {
    accepted: "salesOrderCartScreen.orderSent",
    waiting: "salesOrderCartScreen.orderSaved",
    "not stored": "salesOrderCartScreen.orderFail",
    refused: "salesOrderCartScreen.orderRefused",
  },
} satisfies Record<Document, Told>

/**
 * Shows whether a submitted document has arrived. A waiting one is shown as a success, so that the
 * representative doesn't make it again.
 */
export const tellDelivery = (delivery: Delivery | undefined, document: Document) => {
  const { state = "waiting", refusal: reason } = delivery ?? {}
  if (reason) return showToast(translate(texts[document].refused, { reason }), null, 5000, "danger")
  showToast(translate(texts[document][state]), null, 3000, state === "not stored" ? "danger" : "success")
}
