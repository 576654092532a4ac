import { INVOICE } from "./invoice"
import { type BasketLine, type MeasureUnit, noTax } from "./line"

/** How much comes back, and in which unit. */
export type Returned = { readonly qty: number; readonly measureunit: MeasureUnit }

/** A line of an issued invoice. A part of it may have been returned before. */
type Sold = BasketLine & { readonly returned_base_unit_qty?: number | null }
/** A returned line, with the index of the sold line in its invoice. */
export type ReturnedLine = BasketLine & {
  readonly checked: true
  readonly returned_from_item_index: number
}

/**
 * What the client was charged for so many base units of a line, after the invoice's deductions. It is the
 * difference between two rounded sums, so that several returns together come to exactly what was charged.
 */
function chargedFor(line: Sold, quantity: number) {
  const { base_unit_qty, line_total, lineTotalAfterDeduction = line_total } = line
  const before = line.returned_base_unit_qty ?? 0
  const upTo = (pieces: number) => Math.round((lineTotalAfterDeduction * pieces) / base_unit_qty)
  return upTo(before + quantity) - upTo(before)
}

function returnedLine(line: Sold, returned: Returned, place: number): ReturnedLine {
  const quantity = returned.qty * returned.measureunit.factor
  // The client was exempt from tax when the invoice was issued.
  const tax = line.tax_total === 0 ? noTax : line.tax
  const onTop = tax?.type === "inclusive" ? 0 : (tax?.rate ?? 0)
  return {
    ...line,
    ...returned,
    checked: true,
    tax,
    returned_from_item_index: place,
    overwritePrice: line.discounted_price,
    // The final price of one unit, add-ons included: the returned line has none of its own.
    hidden_price: chargedFor(line, quantity) / quantity / (1 + onTop),
    modifiers_groups: undefined,
  }
}

/** The document for a return from an issued invoice. `returned` is keyed by the index of the sold line. */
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
