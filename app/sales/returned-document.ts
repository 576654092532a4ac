import { INVOICE } from "./invoice"
import { type BasketLine, type MeasureUnit, noTax } from "./line"

/** How much comes back, and in which unit. */
export type Returned = { readonly qty: number; readonly measureunit: MeasureUnit }

/** A line of an issued invoice, of which some may have come back before. */
type Sold = BasketLine & { readonly returned_base_unit_qty?: number | null }
/** A line that comes back, with the place of the one from which it does. */
export type ReturnedLine = BasketLine & {
  readonly checked: true
  readonly returned_from_item_index: number
}

/**
 * What so many base units of a line have cost, with all that was taken off the invoice. It is counted from the first one
 * that came back: the last one brings what the others were rounded by, and all together are what was charged.
 */
function chargedFor(line: Sold, quantity: number) {
  const { base_unit_qty, line_total, lineTotalAfterDeduction = line_total } = line
  const before = line.returned_base_unit_qty ?? 0
  const upTo = (pieces: number) => Math.round((lineTotalAfterDeduction * pieces) / base_unit_qty)
  return upTo(before + quantity) - upTo(before)
}

function returnedLine(line: Sold, returned: Returned, place: number): ReturnedLine {
  const quantity = returned.qty * returned.measureunit.factor
  // Of a client who was exempt then, no tax was charged.
  const tax = line.tax_total === 0 ? noTax : line.tax
  const onTop = tax?.type === "inclusive" ? 0 : (tax?.rate ?? 0)
  return {
    ...line,
    ...returned,
    checked: true,
    tax,
    returned_from_item_index: place,
    overwritePrice: line.discounted_price,
    // What one unit cost in the end, add-ons included: the returned line has none of its own.
    hidden_price: chargedFor(line, quantity) / quantity / (1 + onTop),
    modifiers_groups: undefined,
  }
}

/** The document for what comes back of an issued invoice, by the places of its lines. */
export function returnedDocument(sold: readonly Sold[], returned: ReadonlyMap<number, Returned>) {
  const document = new INVOICE()
  document.return_load(
    sold.flatMap((line, place) => {
      const back = returned.get(place)
      return back ? returnedLine(line, back, place) : []
    }),
  )
  return document
}
