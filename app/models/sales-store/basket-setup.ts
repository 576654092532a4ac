import { SalesHelper } from "../../helpers/sales-helper"
import { reportError } from "../../platform/crash-reporter"
import { type DocumentHeader, type DocumentRecord, INVOICE } from "../../sales/invoice"
import type { BasketLine, Line } from "../../sales/line"
import { missing } from "../../utils/missing"
import { getInitInvoiceHeader, today } from "./document-header"
import {
  documentOf,
  emptied,
  ended,
  isOpen,
  type KeptBasket,
  keep,
  keptBasket,
  pricesFor,
  settled,
  show,
  tellNewTotal,
  unsettled,
} from "./kept-basket"
import { cartOf, clearCart, hasCart, post, priced, withAnswer } from "./online-cart"
import type { DocumentMedia, Task } from "./sales-state"
import { stillInVan, withStocks } from "./van-stock"

type Kept = Partial<DocumentRecord>
const linesOf = ({ items = [], return_items = [] }: Kept) => [...items, ...return_items]
export const isEmpty = (document: Kept) => linesOf(document).length === 0

const isFreeItem = ({ limit }: Line) => limit !== undefined

const hasPromotions = ({ promotions, deductionRatio, deductionFixed, items }: Kept) =>
  Boolean(promotions?.length || deductionRatio || deductionFixed || items?.some(isFreeItem))

/** A document as the phone prices it now: whatever the back office granted, offered or refused counts no more. */
const withoutPromotions = (kept: Kept, { processable, failure_reasons }: DocumentHeader): Kept => ({
  ...kept,
  promotions: [],
  deductionRatio: kept.overwriteDeductionRatio ?? 0,
  deductionFixed: kept.overwriteDeductionFixed ?? 0,
  items: withTaxes(kept.items?.flatMap(({ notes, ...line }) => (isFreeItem(line) ? [] : line))),
  return_items: withTaxes(kept.return_items),
  processable,
  failure_reasons,
})

/** Clients without a price list pay the price of the catalogue, which may have changed since the basket was kept. */
const withListedPrices = (lines: readonly BasketLine[] = []) =>
  lines.map(({ backupPrice: before, ...line }) => {
    const listed = before === undefined ? before : SalesHelper.getListedPrice(line.variant.variant_id)
    return { ...line, backupPrice: listed ?? before }
  })

/** The taxes of today: the company may have changed them since the basket was kept. */
const withTaxes = (lines: readonly BasketLine[] = []) =>
  lines.map((line) => ({ ...line, tax: SalesHelper.getTaxNow(line.variant.product_id, line.tax) }))

const pricesIn = (document: Kept) =>
  JSON.stringify([document.priceLists, linesOf(document).map(({ backupPrice }) => backupPrice)])

/** The kept basket, with the prices and the dates of today. */
async function restored(self: KeptBasket, task: Task, header: DocumentHeader, kept: Kept, isReload: boolean) {
  const priceLists = await pricesFor(task, linesOf(kept))
  const isPricedHere = task.pricedBy === "phone"
  const known = isPricedHere ? withoutPromotions(kept, header) : kept
  // One whose answer was lost is sent again as it was, or it could be made twice.
  // And while invoices are on their way, the stock can lack their goods twice.
  const isSure = !kept.transferredWith && !self.isStockUnsettled
  const there = isSure ? stillInVan(task, known.items) : known.items
  const items = [...withStocks(self, task, withListedPrices(there))]
  const return_items = withListedPrices(known.return_items)
  const { issue_date, due_date } = header
  const changes = { items, return_items, priceLists, issue_date, due_date }
  const document = new INVOICE(header, [], priceLists).copy({ ...known, ...changes })
  // What the back office has priced keeps its promotions, unless something else about it has changed.
  const isAsBefore = pricesIn(document) === pricesIn(kept) && !(isReload && self.shouldCallCart)
  if (isEmpty(kept) || (!isPricedHere && isAsBefore)) return document

  document.loadPriceLists(priceLists)
  const isNews = document.total !== kept.total || hasPromotions(kept)
  // What the van seems to lack may only be on its way: an unload stays kept as it was chosen.
  if (isNews && task.basketStructure !== "unload") await keep(self, task, document, unsettled(task))
  return document
}

/** What the back office holds for the client, once it knows what was changed without a network. */
async function fetched(self: KeptBasket, task: Task, header: DocumentHeader, kept: INVOICE) {
  const isCartChanged = await SalesHelper.getIsCartChanged(task.cartKeys[0] ?? "")
  if (isCartChanged && isEmpty(kept)) {
    await clearCart(self, task, kept)
    return kept
  }
  const cart = isCartChanged ? await post(self, task, kept, true) : await cartOf(self, task)
  const blank = new INVOICE(header)
  const known = cart ? await withAnswer(self, task, blank, cart) : blank
  // What was said before any goods were chosen is known here alone.
  const comment = kept.comment || known.comment
  const document = known.copy({ comment, delivery_date: kept.delivery_date ?? known.delivery_date })
  await keep(self, task, document, settled)
  return document
}

/** Shows the document, with its comment and its delivery date, unless that has passed since it was picked. */
function openWith(self: KeptBasket, task: Task, document: INVOICE) {
  if (!isOpen(self, task)) return
  const { comment, delivery_date: picked } = document
  const delivery_date = picked && picked >= today() ? picked : null
  self.updateInvoiceHeader({ ...self.invoiceHeader, delivery_date, ...(comment && { comment }) })
  self.updateInvoiceComment(comment)
  show(self, task, document.copy({ delivery_date }))
}

/**
 * Makes the basket of the selected client ready, as it was left. With `isReload` it is open while the back office has said
 * that something changed. A failure leaves it as the phone knows it, and shows in `mode`.
 */
export async function setUpBasket(self: KeptBasket, isReload = false) {
  const { isPromotion } = self.rootStore.settingsStore.salesSetting
  try {
    if (isReload && self.shouldCallCart && isPromotion) self.setLoadingCart(true)
    self.updateIsPromotion(Boolean(isPromotion))
    const { task } = self
    await self.getMeasureUnits()
    await self.getReturnReasons()

    const header = await getInitInvoiceHeader(self)
    if (!header.type) throw missing("representative")
    const kept = await keptBasket(task)
    const [key = ""] = task.cartKeys
    const isCartChanged = await SalesHelper.getIsCartChanged(key)
    const media = await SalesHelper.getMedia<DocumentMedia>(key)
    // Another document was opened meanwhile, and is set up by a call of its own.
    if (!isOpen(self, task)) return
    // What shows may have gone with its visit since, and what was said of it goes, too.
    const isGone = isEmpty(kept) && !isEmpty(self.invoice)
    if (self.shownKey !== key || isGone) self.forgetDocument()
    self.setIsCartChanged(isCartChanged)
    self.showMedia(media)
    const { items, return_items, priceLists: prices } = self.calculationSdk
    // While new prices arrive, somebody may be choosing units and quantities of the open product: those stay.
    const entered = self.selectedProductId ? { items, return_items, priceLists: prices } : {}
    self.updateCalculationSdk(new INVOICE(header).copy(entered))
    self.updateInvoiceHeader({ ...header, sync_id: kept.sync_id ?? header.sync_id })

    const isAsked = hasCart(self, task) && (task.pricedBy === "live" || (!isReload && isEmpty(kept)))
    const document = await restored(self, task, header, kept, isReload && !isAsked)
    openWith(self, task, document)
    if (isAsked) openWith(self, task, await fetched(self, task, header, document))
    const isNews = self.invoice.total !== kept.total && !isEmpty(kept) && !isEmpty(self.invoice)
    if (isNews && isOpen(self, task)) tellNewTotal(self, self.invoice)
    self.setShouldCallCart(false)
    self.updateMode("normal")
  } catch (error) {
    self.updateMode("error")
    reportError("setting up the basket", error)
  } finally {
    self.setLoadingCart(false)
  }
}

/**
 * Empties a basket, here and at the back office. With `isFull` that is done where the lines show: an invoice and a return
 * at the same client are one document, and only one side of it is in sight.
 */
export async function resetBasket(self: KeptBasket, task: Task, isFull: boolean) {
  if (isFull) {
    const left = (await documentOf(self, task)).copy()
    left[task.load]([])
    if (!isEmpty(left)) return show(self, task, await priced(self, task, left))
    // The person sees at once that it is empty, however long the rest takes.
    show(self, task, left)
  }
  await keep(self, task, emptied, ended(task))
  if (!isOpen(self, task)) return
  self.showMedia([])
  self.updateInvoiceComment("")
  // It takes the basket away from the back office, too, now or as soon as there is a network.
  await setUpBasket(self)
}
