import { translate } from "../../i18n"
import type { RootStore } from "../../models"
import { showToast } from "../../utils"

const told = { accepted: "invoiceSuccess", waiting: "invoiceSaved", "not stored": "invoiceFail" } as const

/** What has become of an invoice or a return that was submitted. One that waits is safe: nobody makes it a second time. */
export const tellDelivery = (delivery: RootStore["salesStore"]["delivery"]) => {
  const { state = "waiting", refusal: reason } = delivery ?? {}
  if (reason)
    return showToast(translate("invoiceReturnScreen.invoiceRefused", { reason }), null, 5000, "danger")
  const type = state === "not stored" ? "danger" : "success"
  showToast(translate(`invoiceReturnScreen.${told[state]}`), null, 3000, type)
}
