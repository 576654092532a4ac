import { SalesHelper } from "../../helpers/sales-helper"
import type { KeptBasket } from "./kept-basket"

/** What the end of a visit would throw away. */
export const openBaskets = (self: KeptBasket) => {
  /** The end of a visit empties the baskets of the visited client, whoever is looked at. */
  const endingAt = () => self.rootStore.visitStore.currentVisitData.visitClient?.id ?? self.clientId

  /** Whether the client still has goods in an invoice that nobody has submitted. */
  const canSubmitInvoiceBeforeEndVisit = async (): Promise<boolean> => {
    const { networkInfoStore, representativeStore, settingsStore } = self.rootStore
    const { isPromotion } = settingsStore.salesSetting
    // A colleague's cart at the same client is nothing to ask a technician about.
    const hasCart = networkInfoStore.isConnected && representativeStore.repData.modules.includes("Sales")
    const clientId = endingAt()
    const id = `${clientId}invoiceinv`
    self.setLoadingSubmitInvoice(true)
    try {
      // An empty basket that is marked as changed was sold or emptied without a network: the back office still has the old
      // one.
      if ((await SalesHelper.getIsCartChanged(id)) && (await SalesHelper.isBasketEmpty(id))) return false
      const { type, items, return_items } = isPromotion
        ? // Without an answer there is no cart, and the visit can end without network.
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
