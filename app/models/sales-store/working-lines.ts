import { follow } from "../../database/followed"
import { ProductHelper } from "../../helpers/product-helper"
import { SalesHelper } from "../../helpers/sales-helper"
import { stepped, withinVan } from "../../sales/limits"
import type { BasketLine, Line, MeasureUnit } from "../../sales/line"
import { resolveItemPrice } from "../../sales/price"
import { reporting } from "../../utils/failures"
import { missing } from "../../utils/missing"
import { roundPrice } from "../../utils/money"
import { asMeasureUnit } from "./catalogue"
import { type KeptBasket, pricesFor } from "./kept-basket"

/** The records from which the lines of the open product are made: it is reloaded when one changes. */
const lineSchemas = [
  ...(["Product", "ProductVariant", "MslSale", "SalesInventory", "SalesTax"] as const),
  ...(["SalesMeasureUnit", "PriceList", "PricesListItem"] as const),
]

const enteredIn = (line?: BasketLine) =>
  line && { qty: line.qty, overwritePrice: line.overwritePrice, measureunit: line.measureunit }

/** The lines that the open product could add to the basket, each priced as the basket would price it. */
export const workingLines = (self: KeptBasket) => {
  let latestProduct = ""

  const change = (edited: (lines: readonly BasketLine[]) => readonly Line[]) => {
    const { lines, load } = self.kind
    const next = self.calculationSdk.copy()
    next[load](edited(next[lines]))
    self.updateCalculationSdk(next)
  }
  const changeLine = (index: number, changed: (line: BasketLine) => Partial<Line>) =>
    change((lines) => {
      if (!lines[index]) throw missing(`line ${index}`)
      return lines.map((line, place) => (place === index ? { ...line, ...changed(line) } : line))
    })

  const load = async (productId: string, entered: readonly BasketLine[]) => {
    latestProduct = productId
    const { factor, ...chosen } = self.selectedMeasureUnit
    const found = await SalesHelper.getProductVariants(productId, self.structure, self.invoice.items)
    const lines = found.map(({ measureunit, ...line }) => ({
      ...line,
      // `getProductVariants` fails if the product has no unit.
      measureunit: factor === undefined ? asMeasureUnit(measureunit!) : { ...chosen, factor },
      ...enteredIn(entered.find(({ variant }) => variant.variant_id === line.variant.variant_id)),
    }))
    const priceLists = await pricesFor(self.task, lines)
    // Another product may have been opened meanwhile.
    if (productId !== latestProduct) return
    const next = self.calculationSdk.copy({ priceLists, items: [], return_items: [] })
    const isUnloaded = self.basketStructure === "unload"
    next[self.kind.load](
      lines.map((line) => ({
        ...line,
        // The suggested quantity is 1, but the van may have less to unload, such as half a kilo.
        qty: isUnloaded ? withinVan(line.qty, line, isUnloaded) : line.qty,
        // The calculation looks up no price for a line with an overwritten one, so set it here.
        price: resolveItemPrice(line, priceLists),
      })),
    )
    self.updateCalculationSdk(next)
  }

  /** Shows new prices and stocks in the open product. What the representative has entered stays. */
  const refreshOpen = async () => {
    const { selectedProductId: open } = self
    if (open)
      await reporting("refreshing the open product", () => load(open, self.calculationSdk[self.kind.lines]))
  }
  let isFollowing = false

  return {
    /** Opens a product: one line for each of its variants. Answers the product. */
    async getProductVariants(productId: string) {
      if (!isFollowing) follow(lineSchemas, refreshOpen)
      isFollowing = true
      await load(productId, [])
      return new ProductHelper().getProductById(productId)
    },

    updateVariantQuantity(index: number, change: number) {
      changeLine(index, ({ qty }) => ({ qty: stepped(qty, change) }))
    },
    assignVaraintQuantity(index: number, qty: number) {
      changeLine(index, () => ({ qty }))
    },
    /** `price` is in units of the currency. Without one, the price of the price lists applies again. */
    updateVariantOverWritePriceFunc(index: number, price?: number | null) {
      changeLine(index, () => ({
        overwritePrice: (price ?? null) === null ? null : roundPrice(Number(price)),
      }))
      self.updateBasket([])
    },
    /** Sets the unit of all lines. It stays until the product is closed. */
    updateMesureUnit(measureunit: MeasureUnit) {
      self.updateSelectedMeasureUnit({ ...measureunit })
      change((lines) => lines.map((line) => ({ ...line, measureunit })))
    },
  }
}
