import { BadRequest, type Line, type LineAmounts, noTax, type Tax } from "./line"
import { getDiscountedPrice, type PriceItem, resolveItemPrice } from "./price"

/** What a line needs to know of its document. */
export type Terms = {
  readonly priceLists: readonly PriceItem[]
  readonly tax_exempt?: boolean | null
}
export type LineOptions = {
  /** Keep the promotion that the line brings. */
  old?: boolean
  isReturn?: boolean
  /** Round a promotion's price before it is multiplied. */
  roundDiscountedPriceAtPromo?: boolean
}

/** The tax in or on a price, and the price with it and without. */
export function taxed(price: number, { type, rate }: Tax, isExempt?: boolean | null) {
  const share = rate ?? 0
  if (type === "additive" || type === "N/A") {
    const tax = isExempt ? 0 : price * share
    return { tax, gross: price + tax, net: price }
  }
  if (type === "inclusive") {
    const net = price / (1 + share)
    return { tax: isExempt ? 0 : price - net, gross: price, net }
  }
  throw new BadRequest(`Tax type of ${type} is not accepted`)
}

/** What one base unit costs: by the price list, and what is charged in the end. */
function unitPrice(line: Line, priceLists: Terms["priceLists"], options: LineOptions) {
  const { overwritePrice, hidden_price, promotions } = line
  const isByHand = (overwritePrice ?? "") !== ""
  const price = isByHand ? line.price : resolveItemPrice(line, priceLists)
  const agreed = isByHand ? Number(overwritePrice) : getDiscountedPrice({ price, promotions })
  const charged = isByHand || options.roundDiscountedPriceAtPromo ? Math.round(agreed) : agreed
  return { price, charged: options.isReturn && typeof hidden_price === "number" ? hidden_price : charged }
}

/** Calculates the add-ons of a line, and stores their sums per base unit in the line. */
export function calculateTheModifiers<Given extends Line>(line: Given, { tax_exempt }: Terms) {
  const priced = Object.assign(line, {
    modifiers_total: 0,
    modifiers_total_before_tax: 0,
    modifiers_tax_total: 0,
  })
  for (const group of line.modifiers_groups ?? []) {
    const sums = { gross: 0, net: 0, tax: 0 }
    for (const modifier of group.modifiers) {
      const price = modifier.overwritePrice || modifier.price
      const { tax, gross, net } = taxed(price, line.tax ?? noTax, tax_exempt)
      modifier.discounted_price = price
      modifier.tax_amount = Math.round(tax)
      modifier.gross_value = Math.round(gross)
      sums.gross += gross
      sums.net += net
      sums.tax += tax
    }
    priced.modifiers_total += sums.gross
    priced.modifiers_total_before_tax += sums.net
    priced.modifiers_tax_total += sums.tax
    group.group_total = Math.round(sums.gross)
    group.group_total_before_tax = Math.round(sums.net)
    group.group_tax_total = Math.round(sums.tax)
  }
  return priced
}

/** Calculates all amounts of a line. Keep the order of each sum: another order can change the last digit. */
export function calculate<Given extends Line>(
  line: Given,
  document: Terms,
  options: LineOptions,
): Given & LineAmounts {
  const quantity = line.qty * line.measureunit.factor
  const { price, charged } = unitPrice(line, document.priceLists, options)
  const charges = Object.assign(line, {
    base_unit_qty: quantity,
    price,
    discounted_price: Math.round(charged),
    discount_value: Math.round(Math.max(price - charged, 0)),
    taxable_subtotal: Math.round(charged * quantity),
  })
  const priced = calculateTheModifiers(charges, document)
  const { modifiers_total, modifiers_total_before_tax, modifiers_tax_total } = priced
  const { tax, gross } = taxed(charged, line.tax ?? noTax, document.tax_exempt)
  return Object.assign(priced, {
    tax_amount: Math.round(tax),
    gross_value: Math.round(gross),
    tax_total_without_modifiers: Math.round(tax * quantity),
    line_total_without_modifiers: Math.round(quantity * gross),
    total_before_tax_without_modifiers: Math.round(quantity * gross - tax * quantity),
    line_total: Math.round(quantity * (modifiers_total + gross)),
    total_before_tax: Math.round(quantity * (modifiers_total_before_tax + gross - tax)),
    tax_total: Math.round(quantity * (modifiers_tax_total + tax)),
    modifiers_total: Math.round(modifiers_total),
    modifiers_total_before_tax: Math.round(modifiers_total_before_tax),
    modifiers_tax_total: Math.round(modifiers_tax_total),
  })
}
