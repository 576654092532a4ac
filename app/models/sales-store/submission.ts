import type { Database } from "../../database/engine/types"
import { written } from "../../database/records"
import { moveStock } from "../../helpers/sales-inventorys-helper"
import { type CountedKind, lastCount, raiseCounts } from "../../helpers/serial-activity-helper"
import { UserHelper } from "../../helpers/user-helper"
import { INVOICE } from "../../sales/invoice"
import { enqueue, formatRequestToRealm, type LocalMedia } from "../../services/offline/queue-storage"
import { reporting } from "../../utils/failures"
import { generateSyncId, generateUUID } from "../../utils/ids"
import { generateActivitySerialNumber } from "../../utils/money"
import { showFailure, showToast } from "../../utils/toast"
import { setUpBasket } from "./basket-setup"
import { datesOf } from "./document-header"
import { emptied, isSameDeal, type KeptBasket, keepAll, show, tellNewTotal, unsettled } from "./kept-basket"
import { cartOf, post, withAnswer } from "./online-cart"
import type { Task } from "./sales-state"

/** When, where and in which visit a document is made. */
export const momentOf = (self: KeptBasket) => {
  const { mapStore, visitStore } = self.rootStore
  const { latitude, longitude } = mapStore.myLocation
  return {
    ...datesOf(self),
    time: Date.now(),
    visit_id: visitStore.currentVisitData.visitId,
    geo_tag: { type: "Point", coordinates: [longitude, latitude] },
  }
}

/** What hangs on the client and his visit, which may end by itself while the back office prices the document. */
const taskAtPress = (self: KeptBasket) => ({
  ...self.task,
  /** What he sees when he says yes. */
  shown: self.invoice,
  moment: momentOf(self),
  /** At once, in cash. */
  isPaid: self.cashSalesInvoice || self.rootStore.mapStore.selectedClient?.payment_type === "cash",
})
type Pressed = ReturnType<typeof taskAtPress>

/** What goes with a document, and what it counts: its own kind first. */
type Parts = {
  path: "fullinvoices" | "proforma"
  counted: readonly CountedKind[]
  fields: object
  files: readonly LocalMedia[]
}

const orderParts = ({ media }: KeptBasket): Parts => ({
  path: "proforma",
  counted: ["proforma"],
  fields: { media: media.map(({ _id }) => ({ _id, done: false })) },
  files: media,
})

/** The signature is uploaded before the invoice leaves. Who pays at once has his payment recorded with it. */
const invoiceParts = (self: KeptBasket, { total }: INVOICE, { isPaid }: Pressed): Parts => {
  const drawing = { _id: generateUUID(), uri: self.signature, name: "signature", type: "image/png" }
  const signatureResult = { value: self.signature, type: "base64" }
  return {
    path: "fullinvoices",
    counted: ["invoice", ...(isPaid ? (["payment"] as const) : []), "returns"],
    fields: {
      ...(isPaid && { payment: { amount: total } }),
      signature: null,
      signatureResult: self.signature ? { ...signatureResult, _id: drawing._id } : signatureResult,
    },
    files: self.signature ? [drawing] : [],
  }
}

const bodyOf = (self: KeptBasket, document: INVOICE, { moment }: Pressed) => {
  const { mapStore, representativeStore, serviceStore } = self.rootStore
  const { _id: workorder, assetId: asset, assetUnitId: asset_unit } = serviceStore.selectedWorkOrder
  const client = mapStore.selectedClient
  return {
    ...self.invoiceHeader,
    ...document,
    ...moment,
    client_id: document.client_id || client?.client_id,
    client_name: document.client_name || client?.name,
    ...(!representativeStore.repData.permissions.repCanSkipCartCalculationUntilCheckout && {
      comment: self.invoiceComment,
    }),
    ...(workorder && { workorder, ...(asset && { asset }), ...(asset_unit && { asset_unit }) }),
  }
}

/** With promotions the back office numbers documents itself. An order tells the next return's number, and leaves it. */
const numbersFor = (db: Database, { rootStore }: KeptBasket, document: INVOICE, identifier: string) => {
  const { isPromotion } = rootStore.settingsStore.salesSetting
  const next = (kind: CountedKind, prefix: "INV" | "PRO" | "RTN") =>
    generateActivitySerialNumber(identifier, lastCount(db, kind) + 1, prefix)
  const own = () => (document.type === "invoice" ? next("invoice", "INV") : next("proforma", "PRO"))
  const hasReturns = document.return_items.length > 0
  return {
    serial_number: isPromotion ? undefined : own(),
    return_serial_number: isPromotion && hasReturns ? undefined : next("returns", "RTN"),
  }
}

const isEmpty = ({ items, return_items }: INVOICE) => !items.length && !return_items.length

/** From the basket to the back office. */
export const submission = (self: KeptBasket) => {
  /** The document as the back office prices it at the end, where it does. */
  const lastWord = async (task: Task) => {
    // What was changed without a network would be overwritten by what the back office remembers.
    if (task.pricedBy === "live" && self.isCartChanged) await post(self, self.invoice, true)
    const cart = await cartOf(self, task, true)
    // What the person said last may not have been sent there.
    const { comment, delivery_date } = self.invoice
    if (cart) show(self, task, withAnswer(self.invoice, { ...cart, comment, delivery_date }))
    return self.invoice
  }

  /**
   * Takes the document out of the basket and puts it into the queue, together with its number: whatever happens to the
   * phone, there is either the basket or the document. Answers the id of the write.
   */
  const place = async (task: Pressed, document: INVOICE) => {
    const { identifier } = await new UserHelper().getUser()
    const isInvoice = document.type === "invoice"
    const { path, counted, fields, files } = isInvoice ? invoiceParts(self, document, task) : orderParts(self)
    const { sync_id = generateSyncId() } = document
    const body = { ...bodyOf(self, document, task), ...fields, sync_id }
    await written((db) => {
      const numbers = numbersFor(db, self, document, `${identifier ?? 0}`)
      if (!enqueue(db, formatRequestToRealm({ ...body, ...numbers }, path, path), files)) return
      raiseCounts(db, ...counted)
      if (isInvoice) {
        moveStock(db, document.items, -1)
        moveStock(db, document.return_items, 1)
      }
      keepAll(db, task, emptied, unsettled(task))
    })
    // Whatever goes wrong from here on, what is in the basket now is another document.
    const unsaid = { comment: "", delivery_date: null }
    self.updateInvoiceHeader({ ...self.invoiceHeader, ...unsaid, sync_id: generateSyncId() })
    show(self, task, new INVOICE(self.invoiceHeader))
    self.updateMedia([])
    self.updateInvoiceComment("")
    self.updateSignature("")
    return sync_id
  }

  const submit = async () => {
    const task = taskAtPress(self)
    const syncId = await self.inTurn(async () => {
      // A second press comes after the first has taken everything, which the back office may not know yet.
      if (isEmpty(self.invoice)) return undefined
      const document = await lastWord(task)
      if (isEmpty(document)) return undefined
      if (document.processable) {
        if (isSameDeal(task.shown, document)) return place(task, document)
        // A promotion may have ended. Nobody has agreed to that.
        tellNewTotal(self, document)
        return undefined
      }
      for (const reason of document.failure_reasons ?? []) showToast(reason, null, 2500, "danger")
      return undefined
    })
    if (!syncId) return false
    // Nobody has to wait for an order: it goes by itself.
    if (task.type === "invoice") {
      await reporting("sending an invoice", async () =>
        self.setDelivery(await self.rootStore.synchronizationStore.deliver(syncId)),
      )
    }
    await self.inTurn(() => setUpBasket(self))
    return true
  }

  return {
    /**
     * Places the document of the basket. Answers false where it stays there, and the person has been told why. What has
     * become of an invoice after that says `delivery`.
     */
    async submitInvoice(): Promise<boolean> {
      self.setDelivery(undefined)
      try {
        return await self.following(submit)
      } catch (error) {
        showFailure(error, 2500)
        return false
      }
    },
  }
}
