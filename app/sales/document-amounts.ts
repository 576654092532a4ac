import { type Line, type LineAmounts, type LineShare, noTax, type Tax } from "./line"
import { taxed } from "./line-amounts"

const totalNames = [
  "subtotal",
  "discount_amount",
  "taxable_subtotal",
  "net_total",
  "tax_amount",
  "total",
] as const
type TotalName = (typeof totalNames)[number]
/** The six totals of a document: of what is sold ("pre_"), of what comes back ("return_"), or of both. */
export type Totals<Prefix extends "" | "pre_" | "return_" = ""> = {
  [Name in `${Prefix}${TotalName}`]: number
}

/** The six totals under their names with this prefix. Without `of`, all are 0. */
export const totalsUnder = <Prefix extends "" | "pre_" | "return_">(
  prefix: Prefix,
  of: (name: TotalName) => number = () => 0,
) => Object.fromEntries(totalNames.map((name) => [prefix + name, of(name)])) as Totals<Prefix>

/** What is taken off the whole document. */
export type Deduction = { readonly deductionRatio: number; readonly deductionFixed: number }

/** The line's share of the document's deduction. `total` is what all lines cost together. */
export function shareOf(
  { tax_total, line_total }: LineAmounts,
  { deductionRatio, deductionFixed }: Deduction,
  total: number,
): LineShare {
  const fixed = total && deductionFixed ? Math.min(1, deductionFixed / total) : 0
  const ratio = Math.min(1, (total ? deductionRatio : 0) + fixed)
  const deductedTax = Math.round(tax_total * ratio)
  const deduction = Math.round(line_total * ratio)
  return {
    deductionRatio: ratio,
    deductedTax,
    deduction,
    deductionBeforeTax: deduction - deductedTax,
    lineTotalAfterDeduction: line_total - deduction,
  }
}

export type Sums = Totals & {
  totalAfterDeduction: number
  totalDeductedTax: number
  totalDeduction: number
  totalDeductionBeforeTax: number
}
export function sumsOf(lines: readonly (LineAmounts & Line & LineShare)[], withDeduction = false): Sums {
  const sum = (amount: (line: (typeof lines)[number]) => number) =>
    lines.reduce((total, line) => total + amount(line), 0)
  const shares = (name: keyof LineShare) => (withDeduction ? sum((line) => line[name]) : 0)
  const taxable_subtotal = sum((line) => Math.round(line.discounted_price * line.base_unit_qty))
  const totalDeductionBeforeTax = shares("deductionBeforeTax")
  return {
    subtotal: sum((line) => Math.round(line.price * line.base_unit_qty)),
    discount_amount: sum((line) => Math.round(line.discount_value * line.base_unit_qty)),
    taxable_subtotal,
    net_total: taxable_subtotal - totalDeductionBeforeTax,
    tax_amount: sum((line) => line.tax_total),
    total: sum((line) => line.line_total),
    totalAfterDeduction: shares("lineTotalAfterDeduction"),
    totalDeductedTax: shares("deductedTax"),
    totalDeduction: shares("deduction"),
    totalDeductionBeforeTax,
  }
}

export type TaxEntry = Pick<Tax, "name" | "rate" | "type"> & { total: number }
/** The amount of each tax in the document, by the tax's name. */
export type Taxes = Record<string, TaxEntry>

export function addTax(taxes: Taxes, { tax }: Pick<Line, "tax">, amount: number) {
  const { name, rate, type } = tax ?? noTax
  const entry = taxes[String(name)] ?? { name, rate, type, total: 0 }
  taxes[String(name)] = { ...entry, total: entry.total + amount }
}

/** Reduces the taxes by the document's deduction. `left` is what the lines cost after it. */
export function deductTaxes(taxes: Taxes, { deductionRatio, deductionFixed }: Deduction, left: number) {
  if (!deductionRatio && !deductionFixed) return
  for (const entry of Object.values(taxes)) {
    if (entry.type === "N/A") continue
    entry.total -= Math.round(entry.total * deductionRatio)
    // Nothing is left to pay, so there is no tax either.
    if (left === 0) entry.total = 0
    else entry.total -= Math.round((deductionFixed * entry.total) / left)
  }
}

export type Shipping = {
  readonly shipping_zone?: { readonly shipping_method?: { rate: number; tax?: Tax | null } | null } | null
  readonly shipping_fixed_price?: number | null
  readonly shipping_discount_amount?: number | null
  readonly shipping_discount_ratio?: number | null
}
export function shippingOf(terms: Shipping) {
  const method = terms.shipping_zone?.shipping_method
  if (!method) return undefined
  const { shipping_fixed_price, shipping_discount_amount, shipping_discount_ratio } = terms
  const reduced = shipping_discount_amount
    ? Math.max(method.rate - shipping_discount_amount, 0)
    : method.rate - method.rate * (shipping_discount_ratio || 0)
  const price = shipping_fixed_price ?? reduced
  const tax = method.tax ?? noTax
  return {
    shipping_price: price,
    // Shipping is taxed also where the document itself is exempt.
    shipping_tax: Math.round(taxed(price, tax).tax),
    shipping_charge: Math.round(tax.type === "inclusive" ? price : price * (1 + (tax.rate ?? 0))),
  }
}
