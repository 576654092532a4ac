import { type DocumentRecord, INVOICE } from "../../sales/invoice"
import type { BasketLine, Line } from "../../sales/line"
import { showFailure } from "../../utils/toast"
import { documentOf, type KeptBasket, keep, settled, show } from "./kept-basket"
import { cartOf, clearCart, hasCart, post, postChanged, priced, withAnswer } from "./online-cart"
import type { Task } from "./sales-state"

/** A free item of a promotion. `limit` is the most that the client can get. */
export type FreeItem = Line & { readonly limit: number; readonly variant_img?: string }

/** The basket as the back office prices it, and the promotions that it offers. */
export const promotionActions = (self: KeptBasket) => {
  const calculate = async (task: Task) => {
    if (task.pricedBy !== "request" || !hasCart(self, task)) return
    self.setIsCalculatingCart(true)
    try {
      const document = await documentOf(self, task)
      const answer = await post(self, task, document, false)
      const { sync_id } = document
      const calculated = await withAnswer(self, task, new INVOICE({ ...answer, sync_id }), answer)
      await keep(self, task, calculated, { isCartChanged: false, calculatedAt: Date.now() })
      show(self, task, calculated)
    } catch (error) {
      // The basket stays marked as changed, and can be calculated again.
      showFailure(error, 2500)
    } finally {
      self.setIsCalculatingCart(false)
    }
  }

  return {
    /** Has the document priced with the fields of `extra`, and stores it. Answers the priced document. */
    postPromotionBasket: (skipNotes = true, extra?: Partial<DocumentRecord>): Promise<DocumentRecord> =>
      priced(self, self.task, self.invoice, skipNotes, extra),

    async updatePromotionBasket(extra?: Partial<DocumentRecord>, skipNotes = true): Promise<void> {
      const { isPromotion, task } = self
      if (!isPromotion) return
      await self.inTurn(async () =>
        show(self, task, await priced(self, task, await documentOf(self, task), skipNotes, extra)),
      )
    },

    /**
     * The client's basket at the back office, or null. `isPosting` tells the back office that the document is
     * about to be submitted.
     */
    getPromotionsBasket: (clientId: string, type: "invoice" | "proforma", isPosting = false) =>
      cartOf(self, { clientId, type, pricedBy: self.pricedBy }, isPosting),

    async resetOnlineBasket(): Promise<object> {
      self.updateHashingCart({})
      return self.pricedBy !== "phone" && self.clientId ? clearCart(self, self.task) : {}
    },

    calculateCart(): Promise<void> {
      const { task } = self
      return self.inTurn(() => calculate(task))
    },

    /** Adds what the client gets for free. */
    assignAdditionalItems(chosen: readonly Line[]): Promise<void> {
      const { task } = self
      return self.inTurn(async () => {
        const document = await documentOf(self, task)
        const free = chosen.filter(({ qty }) => qty > 0) as BasketLine[]
        const asked = document.copy({ items: [...free, ...document.items] })
        const answered = await withAnswer(self, task, document, await postChanged(self, task, asked, true))
        await keep(self, task, answered, settled)
        show(self, task, answered)
        await calculate(task)
      })
    },

    getAllPromotions: (page: number, perPage: number) =>
      self.environment.api.getAllPromotions(self.clientId, page, perPage),

    async getPromotionsForProduct(query: Readonly<Record<string, unknown>>) {
      return (await self.environment.api.fetchPromotionsForProduct(query)).data
    },

    /** The free items that a promotion still offers besides the `chosen` ones. */
    getPromotionProducts: (promotionId: string, chosen: readonly object[] = []) =>
      self.environment.api.getPromotionProduct(
        promotionId,
        self.clientId,
        [...chosen],
        self.kind.type,
        // The free items come as lines of a basket.
      ) as Promise<{ readonly additional_items: readonly FreeItem[] }>,
  }
}
