import { keptWithVisit } from "../extensions/kept-with-visit"
import { basketActions } from "./basket"
import { getInitInvoiceHeader } from "./document-header"
import { KeptBasket } from "./kept-basket"
import { lostGoods } from "./lost-goods"
import { openBaskets } from "./open-baskets"
import { partialReturn } from "./partial-return"
import { promotionActions } from "./promotions"
import { submission } from "./submission"
import { transfers } from "./transfers"
import { workingLines } from "./working-lines"

/** The sales document that is being made, from the catalogue to the back office. There is one at a time. */
export const SalesModel = KeptBasket.actions(workingLines)
  .actions(basketActions)
  .actions(promotionActions)
  .actions(submission)
  .actions(partialReturn)
  .actions(transfers)
  .actions(openBaskets)
  .actions(lostGoods)
  .actions((self) => ({
    getInitInvoiceHeader: () => getInitInvoiceHeader(self),
    afterCreate: () =>
      keptWithVisit(self, "cashSaleOf", {
        read: () => self.cashSaleOf || undefined,
        // Without a stored value, the current one stays: the checkout may have been opened before the visit.
        takeUp: (clientId) => clientId && self.updateCashSaleOf(clientId),
      }),
  }))
