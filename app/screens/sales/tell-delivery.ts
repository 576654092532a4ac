import { translate } from "../../i18n"
import type { RootStore } from "../../models"
import { showToast } from "../../utils"

const told = { accepted: "Success", waiting: "Saved", "not stored": "Fail" } as const

/** What has become of an invoice or a return that was submitted. One that waits is safe: nobody makes it a second time. */
export const tellDelivery = (
  delivery: RootStore["salesStore"]["delivery"],
  document: "invoice" | "return",
) => {
  const { state = "waiting", refusal: reason } = delivery ?? {}
  if (reason)
    return showToast(translate(`invoiceReturnScreen.${document}Refused`, { reason }), null, 5000, "danger")
  const type = state === "not stored" ? "danger" : "success"
  showToast(translate(`invoiceReturnScreen.${document}${told[state]}`), null, 3000, type)
}
