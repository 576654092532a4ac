import type { DocumentRecord, INVOICE } from "../../sales/invoice"
import {
  documentOf,
  emptied,
  type KeptBasket,
  keep,
  pricesFor,
  saidOf,
  settled,
  unsettled,
} from "./kept-basket"
import type { SalesState, Task } from "./sales-state"
import { withStocks } from "./van-stock"

type Answer = Partial<DocumentRecord>
const nothing = {
  items: [],
  return_items: [],
  promotions: [],
  skipped_promotions: [],
  failure_reasons: [],
  taxes: {},
}
/** The back office may send null in place of an empty list. */
const asAnswer = (cart: object) =>
  Object.fromEntries(
    Object.entries(cart).map(([name, value]) => [name, value ?? Reflect.get(nothing, name) ?? value]),
  ) as Answer

/** The document with the back office's answer. Its id, dates and price lists stay those of the phone. */
export const withAnswer = async (
  self: KeptBasket,
  task: Task,
  document: INVOICE,
  { priceLists, sync_id, issue_date, due_date, ...answer }: Answer,
) => {
  const answered = document.copy(answer)
  // Keep the prices of exactly these products: others would count as a change when the document is opened.
  answered.priceLists = await pricesFor(task, [...answered.items, ...answered.return_items])
  // The back office may add free goods, which come out of the van, too.
  answered.items = [...withStocks(self, task, answered.items)]
  return answered
}

/** Whether the back office has a basket of the client, and can be asked for it. */
export const hasCart = ({ rootStore }: SalesState, { pricedBy, clientId }: Task) =>
  pricedBy !== "phone" && clientId !== "" && rootStore.networkInfoStore.isConnected

/** Has the back office price the document. */
export const post = async (
  self: SalesState,
  task: Task,
  document: INVOICE,
  skipNotes: boolean,
  extra?: object,
) => {
  const { header } = saidOf(self, task)
  // The header may be from the start of the work: a newer comment or delivery date is in the document.
  const { comment = header.comment ?? "", delivery_date = header.delivery_date ?? null } = document
  const body = { ...document, ...header, comment, delivery_date, ...extra }
  return asAnswer(await self.environment.api.postPromotionBasket(body, skipNotes))
}

/**
 * Has the back office price a changed document. After a failure, it is unknown whether the back office has
 * the old or the changed one: the shown document is marked as changed, so that it is sent before the next
 * request for the cart.
 */
export async function postChanged(
  self: SalesState,
  task: Task,
  document: INVOICE,
  skipNotes: boolean,
  extra?: object,
) {
  try {
    return await post(self, task, document, skipNotes, extra)
  } catch (error) {
    await keep(self, task, await documentOf(self, task), unsettled(task))
    throw error
  }
}

/** Stores a changed document, priced by the back office if it prices each change. Answers what is stored. */
export async function priced(
  self: KeptBasket,
  task: Task,
  document: INVOICE,
  skipNotes = true,
  extra?: Partial<DocumentRecord>,
) {
  if (task.pricedBy === "live" && hasCart(self, task)) {
    const answered = await withAnswer(
      self,
      task,
      document,
      await postChanged(self, task, document, skipNotes, extra),
    )
    await keep(self, task, answered, settled)
    return answered
  }
  const changed = extra ? document.copy(extra) : document
  await keep(self, task, changed, unsettled(task))
  return changed
}

/** The client's basket at the back office, or null. */
export async function cartOf(
  self: SalesState,
  { pricedBy, clientId, type }: Pick<Task, "pricedBy" | "clientId" | "type">,
  isPosting = false,
) {
  if (pricedBy === "phone" || !clientId) return null
  const known = await self.environment.api.getPromotionBasket(clientId, type, isPosting)
  const cart = known && asAnswer(known)
  self.updateHashingCart(cart ?? {})
  return cart
}

/** Empties the basket, first at the back office, which would otherwise send the goods again. */
export async function clearCart(self: SalesState, task: Task, left: INVOICE | typeof emptied = emptied) {
  const answer = await self.environment.api.clearOnlineBaskets(task.clientId, task.type)
  await keep(self, task, left, settled)
  return answer ?? {}
}
