import { type Json, number, record, records, text } from "./json"

/** How a line of a document is paid: money in thousandths, quantities in base units. */
export function priceLine(line: Json): Json {
  const { rate, type } = record(line.tax)
  const terms = record(line.promotions)
  const quantity = number(line.qty) * (number(record(line.measureunit).factor) || 1)
  const price = number(line.price)
  const byHand = text(line.overwritePrice)
  const paid = byHand ? number(byHand) : Math.round(price * (1 - number(terms.lineDeductionRatio)))
  const isIncluded = type === "inclusive"
  const tax = isIncluded ? paid - paid / (1 + number(rate)) : paid * number(rate)
  const gross = isIncluded ? paid : paid + tax
  const amounts = {
    line_total: Math.round(quantity * gross),
    tax_total: Math.round(quantity * tax),
    total_before_tax: Math.round(quantity * (gross - tax)),
  }
  return {
    ...line,
    ...amounts,
    base_unit_qty: quantity,
    discounted_price: paid,
    discount_value: Math.max(price - paid, 0),
    taxable_subtotal: paid * quantity,
    tax_amount: Math.round(tax),
    gross_value: Math.round(gross),
    line_total_without_modifiers: amounts.line_total,
    tax_total_without_modifiers: amounts.tax_total,
    total_before_tax_without_modifiers: amounts.total_before_tax,
    modifiers_total: 0,
    modifiers_total_before_tax: 0,
    modifiers_tax_total: 0,
  }
}

const names = ["subtotal", "discount_amount", "taxable_subtotal", "net_total", "tax_amount", "total"] as const
const sums = (lines: Json[]) => {
  const sum = (value: (line: Json) => number) => lines.reduce((total, line) => total + value(line), 0)
  const taxable = sum((line) => number(line.taxable_subtotal))
  return {
    subtotal: sum((line) => number(line.price) * number(line.base_unit_qty)),
    discount_amount: sum((line) => number(line.discount_value) * number(line.base_unit_qty)),
    taxable_subtotal: taxable,
    net_total: taxable,
    tax_amount: sum((line) => number(line.tax_total)),
    total: sum((line) => number(line.line_total)),
  }
}

/** A document with all its lines priced: what is sold, less what is returned. */
export function priceDocument(document: Json): Json {
  const items = records(document.items).map(priceLine)
  const return_items = records(document.return_items).map(priceLine)
  const [sold, returned] = [sums(items), sums(return_items)]
  const under = (prefix: string, of: typeof sold) => names.map((name) => [prefix + name, of[name]])
  const left = names.map((name) => [name, sold[name] - returned[name]])
  const totals = [...under("pre_", sold), ...under("return_", returned), ...left]
  return { ...document, items, return_items, ...Object.fromEntries(totals) }
}
