import type { Instance } from "mobx-state-tree"
import { written } from "../../database/records"
import { keepBasket, SalesHelper } from "../../helpers/sales-helper"
import type { DocumentRecord, INVOICE } from "../../sales/invoice"
import type { Line } from "../../sales/line"
import { reporting } from "../../utils/failures"
import { catalogueActions } from "./catalogue"
import { SalesState } from "./sales-state"

/** What is kept in the place of a basket that was emptied. */
export const emptied = ""

/** Whether the back office has yet to hear of the basket as it is, and when it priced it last. */
type Marks = { readonly isCartChanged: boolean; readonly calculatedAt?: number }
export const settled: Marks = { isCartChanged: false }
/** Of a basket that was changed on the phone alone. */
export const unsettled = ({ pricedBy }: SalesState): Marks =>
  pricedBy === "phone" ? settled : { isCartChanged: true, calculatedAt: 0 }

/** Keeps the basket of the selected client for the next time when this kind of document is made for him. */
export function keep(self: SalesState, document: object | typeof emptied, marks: Marks) {
  const cart = JSON.stringify(document)
  return written((db) => {
    for (const id of self.cartKeys) keepBasket(db, { id, cart, ...marks })
  })
}

export const keptBasket = (self: SalesState) =>
  // It is what `keep` was given.
  SalesHelper.getSalesBasket({ id: self.cartKey }) as Promise<Partial<DocumentRecord>>

/** What the client pays for the products of these lines, by his own price list. A document needs no other prices. */
export const pricesFor = (self: SalesState, lines: readonly Pick<Line, "variant">[]) =>
  SalesHelper.getProductPricesListItems(self.rootStore.mapStore.selectedClient?.sv_priceList, [
    ...new Set(lines.map(({ variant }) => variant.product_id)),
  ])

/** Shows the document as the basket. */
export function show(self: SalesState, invoice: INVOICE) {
  self.updateInvoice(invoice)
  self.updateHashingCart(invoice)
  self.updateBasket([])
}

/** What else is said of the document, and how it is kept. */
export const keptBasketActions = (self: SalesState) => {
  const updateSalesCart = async (extra: object = {}, isCleared = false): Promise<void> => {
    // The back office hasn't heard of this yet.
    const marks = self.pricedBy === "live" ? unsettled(self) : { isCartChanged: self.isCartChanged }
    await reporting("error in updateSalesCart", () =>
      keep(self, isCleared ? {} : { ...self.invoice, ...extra }, marks),
    )
  }
  /** The back office reads the header, everybody else the document. */
  const describe = (said: Pick<DocumentRecord, "comment" | "delivery_date">) =>
    self.inTurn(() => {
      self.updateInvoice(self.invoice.copy(said))
      self.updateInvoiceHeader({ ...self.invoiceHeader, ...said })
      if (said.comment !== undefined) self.updateInvoiceComment(said.comment)
      self.updateBasket([])
      return updateSalesCart()
    })

  return {
    updateSalesCart,
    updateBasketComment: (text?: string | null): Promise<void> => describe({ comment: text || "" }),
    /** "YYYY-MM-DD" */
    updateDeliveryDate: (delivery_date: string | null): Promise<void> => describe({ delivery_date }),

    /** Matters only to those who have the back office price their basket when they ask for it. */
    async setSalesCartChanged(isChanged: boolean): Promise<void> {
      if (!self.rootStore.representativeStore.repData.permissions.repCanSkipCartCalculationUntilCheckout)
        return
      self.setIsCartChanged(isChanged)
      for (const key of self.cartKeys) {
        await SalesHelper.setIsCartChanged(key, isChanged)
        if (isChanged) await SalesHelper.setCartCalculatedAt(key, 0)
      }
    },
  }
}

export const KeptBasket = SalesState.actions(catalogueActions).actions(keptBasketActions)
export type KeptBasket = Instance<typeof KeptBasket>
