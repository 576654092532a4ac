import { INVOICE } from "../app/sales/invoice"
import type { Line } from "../app/sales/line"
import type { PriceItem } from "../app/sales/price"
import { type Json, number, record, records } from "./json"

const linesOf = (lines: unknown) =>
  records(lines).map((line) => {
    const { factor, ...unit } = record(line.measureunit)
    return {
      ...line,
      qty: number(line.qty),
      variant: record(line.variant),
      measureunit: { ...unit, factor: number(factor) || 1 },
    } as Line
  })

/** Prices a document with the phone's own engine. The lines keep the promotions that they come with. */
export function priceDocument(document: Json, priceLists: PriceItem[] = []): Json {
  const invoice = new INVOICE(document, [], priceLists)
  invoice.load(linesOf(document.items), { old: true })
  invoice.return_load(linesOf(document.return_items))
  return { ...document, ...invoice }
}
