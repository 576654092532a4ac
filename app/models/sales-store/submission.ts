import type { Database } from "../../database/engine/types"
import { written } from "../../database/records"
import { keepBasket, SalesHelper } from "../../helpers/sales-helper"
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
import { emptied, type KeptBasket, show, unsettled } from "./kept-basket"
import { cartOf, clearCart, hasCart, post, withAnswer } from "./online-cart"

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
const invoiceParts = (self: KeptBasket, { total }: INVOICE): Parts => {
  const isPaid = self.cashSalesInvoice || self.rootStore.mapStore.selectedClient?.payment_type === "cash"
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

const bodyOf = (self: KeptBasket, document: INVOICE) => {
  const { mapStore, representativeStore, serviceStore } = self.rootStore
  const { _id: workorder, assetId: asset, assetUnitId: asset_unit } = serviceStore.selectedWorkOrder
  const client = mapStore.selectedClient
  return {
    ...self.invoiceHeader,
    ...document,
    ...momentOf(self),
    client_id: document.client_id || client?.client_id,
    client_name: document.client_name || client?.name,
    ...(!representativeStore.repData.permissions.repCanSkipCartCalculationUntilCheckout && {
      comment: self.invoiceComment,
    }),
    ...(workorder && { workorder, ...(asset && { asset }), ...(asset_unit && { asset_unit }) }),
  }
}

/** With promotions the back office numbers documents itself. An order tells the next return's number, and leaves it. */
const numbersFor = (db: Database, self: KeptBasket, document: INVOICE, identifier: string) => {
  const next = (kind: CountedKind, prefix: "INV" | "PRO" | "RTN") =>
    generateActivitySerialNumber(identifier, lastCount(db, kind) + 1, prefix)
  const own = () => (document.type === "invoice" ? next("invoice", "INV") : next("proforma", "PRO"))
  return {
    serial_number: self.isPromotion ? undefined : own(),
    return_serial_number:
      self.isPromotion && document.return_items.length ? undefined : next("returns", "RTN"),
  }
}

/** From the basket to the back office. */
export const submission = (self: KeptBasket) => {
  /** The document as the back office prices it at the end, where it does. */
  const lastWord = async () => {
    if (self.pricedBy === "phone") return self.invoice
    // What was changed without a network would be overwritten by what the back office remembers.
    const isUntold = self.pricedBy === "live" && (await SalesHelper.getIsCartChanged(self.cartKey))
    if (isUntold) await post(self, self.invoice, true)
    const cart = await cartOf(self, self.invoice.client_id || self.clientId, self.kind.type, true)
    if (cart) show(self, withAnswer(self.invoice, cart))
    return self.invoice
  }

  /**
   * Takes the document out of the basket and puts it into the queue, together with its number: whatever happens to the
   * phone, there is either the basket or the document. Answers the id of the write.
   */
  const place = async (document: INVOICE) => {
    const { identifier } = await new UserHelper().getUser()
    const isInvoice = document.type === "invoice"
    const { path, counted, fields, files } = isInvoice ? invoiceParts(self, document) : orderParts(self)
    const { sync_id = generateSyncId() } = document
    const body = { ...bodyOf(self, document), ...fields, sync_id }
    await written((db) => {
      const numbers = numbersFor(db, self, document, `${identifier ?? 0}`)
      if (!enqueue(db, formatRequestToRealm({ ...body, ...numbers }, path, path), files)) return
      raiseCounts(db, ...counted)
      if (isInvoice) {
        moveStock(db, document.items, -1)
        moveStock(db, document.return_items, 1)
      }
      for (const id of self.cartKeys)
        keepBasket(db, { id, cart: JSON.stringify(emptied), ...unsettled(self) })
    })
    // From here on the document is safe, and a second press finds nothing to send.
    show(self, new INVOICE({ ...self.invoiceHeader, sync_id: generateSyncId() }))
    self.updateMedia([])
    self.updateInvoiceComment("")
    self.updateSignature("")
    return sync_id
  }

  return {
    /**
     * Places the document of the basket. Answers false where it stays there, and the person has been told why. What has
     * become of an invoice after that says `delivery`.
     */
    async submitInvoice(): Promise<boolean> {
      self.setStatus("pending")
      self.setDelivery(undefined)
      try {
        const isInvoice = self.invoice.type === "invoice"
        const syncId = await self.inTurn(async () => {
          const document = await lastWord()
          if (document.processable) return place(document)
          for (const reason of document.failure_reasons ?? []) showToast(reason, null, 2500, "danger")
          return undefined
        })
        if (syncId) {
          // An order has no need to be waited for.
          if (isInvoice)
            await reporting("sending an invoice", async () =>
              self.setDelivery(await self.rootStore.synchronizationStore.deliver(syncId)),
            )
          await self.inTurn(async () => {
            await reporting("clearing the online cart", async () => {
              if (hasCart(self)) await clearCart(self)
            })
            await setUpBasket(self)
          })
        }
        self.setStatus("done")
        return syncId !== undefined
      } catch (error) {
        self.setStatus("error")
        showFailure(error, 2500)
        return false
      }
    },
  }
}
