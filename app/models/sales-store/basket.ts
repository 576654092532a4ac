import { SalesHelper } from "../../helpers/sales-helper"
import { SalesInventorysHelper } from "../../helpers/sales-inventorys-helper"
import { reportError } from "../../platform/crash-reporter"
import type { INVOICE } from "../../sales/invoice"
import type { BasketLine, Line } from "../../sales/line"
import { resetBasket, setUpBasket } from "./basket-setup"
import { type KeptBasket, pricesFor, show } from "./kept-basket"
import { clearCart, hasCart, priced } from "./online-cart"

const calculationIsGoodMs = 120 * 60_000

/** What the representative does with his basket. Lines are told apart by their place on the side that is being made. */
export const basketActions = (self: KeptBasket) => {
  // Where the back office prices the basket, it minds the stock, too.
  const isStockMinded = () =>
    self.structure === "inv" && self.basketStructure === "invoice" && !self.isPromotion

  /** Tells every line of a variant what the van has left of it, also beyond what it has. */
  const withStocks = (lines: readonly Line[], variantId: string, inVan?: number) => {
    if (!isStockMinded()) return lines
    return lines.map((line) => {
      if (line.variant.variant_id !== variantId) return line
      const invQty = inVan ?? line.invQty ?? 0
      return { ...line, invQty, stocks: self.calcVariantStocks(invQty, variantId, lines) }
    })
  }

  type Change = (lines: BasketLine[], document: INVOICE) => readonly Line[] | Promise<readonly Line[]>
  /**
   * Prices and keeps the changed basket, and only then shows it: a failure leaves everything as it was. Who signed has
   * signed for what was there before.
   */
  const edit = (change: Change, skipNotes = true) => {
    const { task } = self
    return self.inTurn(async () => {
      // Other goods are another transfer.
      const next = self.invoice.copy({ transferredWith: undefined })
      next[task.load](await change(next[task.lines], next))
      // With nothing left on either side, the back office needs no basket.
      const isEmptied = !next.items.length && !next.return_items.length && hasCart(self, task)
      if (isEmptied) await clearCart(self, task)
      show(self, task, isEmptied ? next : await priced(self, task, next, skipNotes))
      self.updateSignature("")
    })
  }

  const lineAt = (lines: readonly BasketLine[], index: number) => {
    const line = lines[index]
    if (!line) throw new Error(`There is no line ${index}`)
    return line
  }
  /** A line goes when nothing of it is left, which each way to change it sees in its own way. */
  const changeQuantity = (
    index: number,
    quantityOf: (line: BasketLine) => number,
    isLeft: (quantity: number) => boolean,
    skipNotes?: boolean,
  ) =>
    edit((lines) => {
      const line = lineAt(lines, index)
      const qty = quantityOf(line)
      const changed = lines.flatMap((other) => (other !== line ? other : isLeft(qty) ? { ...line, qty } : []))
      return withStocks(changed, line.variant.variant_id)
    }, skipNotes)

  const following = async (work: Promise<void>) => {
    try {
      await work
    } catch (error) {
      self.setStatus("error")
      throw error
    }
  }

  return {
    /** Takes a line of the open product. It becomes a line of its own, also where the basket has the same variant. */
    addToBasket: (line: Line): Promise<void> =>
      following(
        edit(async (lines, document) => {
          document.priceLists = await pricesFor(self.task, [
            ...document.items,
            ...document.return_items,
            line,
          ])
          const inVan = isStockMinded()
            ? await new SalesInventorysHelper().getQuantity(line._id ?? "")
            : undefined
          return withStocks([...lines, { ...line }], line.variant.variant_id, inVan)
        }),
      ),

    updateBasketQuantity: (index: number, change: number, skipNotes?: boolean): Promise<void> =>
      following(
        changeQuantity(
          index,
          ({ qty }) => qty + change,
          (qty) => qty >= 1,
          skipNotes,
        ),
      ),

    assignBasketQuantity: (index: number, quantity: number, skipNotes?: boolean): Promise<void> =>
      changeQuantity(
        index,
        () => quantity,
        (qty) => qty >= 0,
        skipNotes,
      ),

    deleteBasketLine: (index: number): Promise<void> =>
      edit((lines) => {
        const { variant } = lineAt(lines, index)
        return withStocks(
          lines.filter((_, place) => place !== index),
          variant.variant_id,
        )
      }),

    setupBasket: (isReload = false): Promise<void> => self.inTurn(() => setUpBasket(self, isReload)),

    /** With `isFull` the person sees at once that it is empty. */
    resetBasket: (isFull = false): Promise<void> => self.inTurn(() => resetBasket(self, isFull)),

    /** Promotions run out: what the back office priced two hours ago has to be priced again. */
    async onloadBasketScreen(): Promise<void> {
      if (self.pricedBy !== "request") return
      try {
        const calculatedAt = await SalesHelper.getCartCalculatedAt(self.cartKey)
        if (!calculatedAt || Date.now() - calculatedAt < calculationIsGoodMs) return
        await self.setSalesCartChanged(true)
        self.updateMode("normal")
        self.updateBasket([])
      } catch (error) {
        self.updateMode("error")
        reportError("opening the basket", error)
      }
    },
  }
}
