import type { DocumentRecord, INVOICE } from "../../sales/invoice"
import { emptied, keep, settled, unsettled } from "./kept-basket"
import type { SalesState } from "./sales-state"

/** What the back office says of a document. The client's prices stay those that the phone has. */
type Answer = Partial<DocumentRecord>
export const withAnswer = (document: INVOICE, { priceLists, ...answer }: Answer) => document.copy(answer)

/** Whether the back office has a basket of the client, and can be asked for it. */
export const hasCart = ({ pricedBy, clientId, rootStore }: SalesState) =>
  pricedBy !== "phone" && clientId !== "" && rootStore.networkInfoStore.isConnected

/** Has the back office price the document. */
export const post = async (self: SalesState, document: INVOICE, skipNotes: boolean, extra: object = {}) =>
  (await self.environment.api.postPromotionBasket(
    { ...document, ...self.invoiceHeader, ...extra },
    skipNotes,
  )) as Answer

/** Has a changed document priced by whom it has to be, and keeps it. Answers it as it is then. */
export async function priced(self: SalesState, document: INVOICE, skipNotes = true, extra: object = {}) {
  if (self.pricedBy === "live" && hasCart(self)) {
    const answered = withAnswer(document, await post(self, document, skipNotes, extra))
    await keep(self, answered, settled)
    return answered
  }
  const changed = document.copy(extra)
  await keep(self, changed, unsettled(self))
  if (self.pricedBy === "request") self.setIsCartChanged(true)
  return changed
}

/** The client's basket at the back office, or null. */
export async function cartOf(
  self: SalesState,
  clientId = self.clientId,
  type = self.kind.type,
  isPosting = false,
) {
  if (self.pricedBy === "phone" || !clientId) return null
  const cart = (await self.environment.api.getPromotionBasket(clientId, type, isPosting)) as Answer | null
  self.updateHashingCart(cart ?? {})
  return cart
}

/** Takes the basket away from the back office, which would give it back, and then the kept one. */
export async function clearCart(self: SalesState) {
  const answer = await self.environment.api.clearOnlineBaskets(self.clientId, self.kind.type)
  await keep(self, emptied, settled)
  self.setIsCartChanged(false)
  return answer ?? {}
}
