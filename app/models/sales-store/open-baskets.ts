import { SalesHelper } from "../../helpers/sales-helper"
import type { KeptBasket } from "./kept-basket"

/** What the end of a visit would throw away. */
export const openBaskets = (self: KeptBasket) => {
  /** Whether the selected client still has goods in an invoice that nobody has submitted. */
  const canSubmitInvoiceBeforeEndVisit = async (): Promise<boolean> => {
    const { isPromotion } = self.rootStore.settingsStore.salesSetting
    self.setLoadingSubmitInvoice(true)
    try {
      const { type, items, return_items } = isPromotion
        ? // Without an answer there is no cart, and the visit can end without network.
          ((await self.environment.api.getPromotionBasket(self.clientId, "invoice").catch(() => null)) ?? {})
        : await SalesHelper.getSalesBasket({ id: `${self.clientId}invoiceinv` })
      return type === "invoice" && !!(items?.length || return_items?.length)
    } finally {
      self.setLoadingSubmitInvoice(false)
    }
  }

  return {
    canSubmitInvoiceBeforeEndVisit,

    /** Which of the selected client's baskets it is: that of the van's goods ("inv"), that of an order ("msl"), or none. */
    async findOpenBasket(): Promise<"inv" | "msl" | undefined> {
      if (await canSubmitInvoiceBeforeEndVisit()) return "inv"
      for (const structure of ["inv", "msl"] as const) {
        if (!(await SalesHelper.isBasketEmpty(`${self.clientId}invoice${structure}`))) return structure
      }
      return undefined
    },
  }
}
