import { SalesHelper } from "../../helpers/sales-helper"
import type { KeptBasket } from "./kept-basket"

/** Finds the baskets that the end of a visit would delete. */
export const openBaskets = (self: KeptBasket) => {
  /** The visited client, whose baskets the end of the visit deletes. Another one may be selected. */
  const endingAt = () => self.rootStore.visitStore.currentVisitData.visitClient?.id ?? self.clientId

  /** Whether the client has goods in an invoice that wasn't submitted. */
  const canSubmitInvoiceBeforeEndVisit = async (): Promise<boolean> => {
    const { networkInfoStore, representativeStore, settingsStore } = self.rootStore
    const { isPromotion } = settingsStore.salesSetting
    // The cart may be a colleague's: a representative without the sales module isn't asked about it.
    const hasCart = networkInfoStore.isConnected && representativeStore.repData.modules.includes("Sales")
    const clientId = endingAt()
    const id = `${clientId}invoiceinv`
    self.setLoadingSubmitInvoice(true)
    try {
      // An empty basket marked as changed was sold or emptied offline: the back office still has the old one.
      if ((await SalesHelper.getIsCartChanged(id)) && (await SalesHelper.isBasketEmpty(id))) return false
      const { type, items, return_items } = isPromotion
        ? // A failed request counts as no cart, so that the visit can end without a network.
          (hasCart &&
            (await self.environment.api.getPromotionBasket(clientId, "invoice").catch(() => null))) ||
          {}
        : await SalesHelper.getSalesBasket({ id })
      return type === "invoice" && !!(items?.length || return_items?.length)
    } finally {
      self.setLoadingSubmitInvoice(false)
    }
  }

  return {
    canSubmitInvoiceBeforeEndVisit,

    /** Which of the client's baskets it is: that of the van's goods ("inv"), that of an order ("msl"), or none. */
    async findOpenBasket(): Promise<"inv" | "msl" | undefined> {
      if (await canSubmitInvoiceBeforeEndVisit()) return "inv"
      const clientId = endingAt()
      for (const structure of ["inv", "msl"] as const) {
        if (!(await SalesHelper.isBasketEmpty(`${clientId}invoice${structure}`))) return structure
      }
      return undefined
    },
  }
}
