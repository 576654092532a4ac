import { translate } from "../../i18n"
import type { RootStore } from "../../models"
import { showToast } from "../../utils"

/** What has become of an invoice or a return that was submitted. One that waits is safe: nobody makes it a second time. */
export const tellDelivery = (delivery: RootStore["salesStore"]["delivery"]) => {
  const { state, refusal: reason } = delivery ?? {}
  if (reason) showToast(translate("invoiceReturnScreen.invoiceRefused", { reason }), null, 5000, "danger")
  else
    showToast(
      translate(`invoiceReturnScreen.${state === "accepted" ? "invoiceSuccess" : "invoiceSaved"}`),
      null,
      3000,
      "success",
    )
}
