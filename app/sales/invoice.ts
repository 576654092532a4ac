import { generateActivitySerialNumber } from "../utils/money"
import {
  addTax,
  type Deduction,
  deductTaxes,
  type Shipping,
  type Sums,
  shareOf,
  shippingOf,
  sumsOf,
  type Taxes,
  type Totals,
  totalsUnder,
} from "./document-amounts"
import { BadRequest, type BasketLine, type Line, type LineAmounts, type LineShare, noTax } from "./line"
import { calculate, calculateTheModifiers, type LineOptions } from "./line-amounts"
import type { PriceItem } from "./price"

export type SerialNumber = { formatted: string; identifier?: string | number; count?: number }
export type AppliedPromotion = { readonly _id: string; readonly name: string }

/** The fields of a document beside its lines and amounts. Days are "YYYY-MM-DD". */
export type DocumentHeader = Shipping & {
  _id?: string
  sync_id?: string
  type?: string
  status?: string
  client_id?: string
  client_name?: string | null
  creator?: { _id?: string | null; name?: string | null; type?: string | null }
  version?: number
  latest?: boolean
  issue_date?: string
  due_date?: string
  delivery_date?: string | null
  serial_number?: SerialNumber
  return_serial_number?: SerialNumber
  external_serial_number?: string
  origin_warehouse?: string | null
  company_namespace?: readonly (string | null)[] | string
  currency?: string
  payment_type?: string
  payment_method?: { fee?: number; rate?: number } | null
  comment?: string
  signature?: string | null
  qr_code_tlv?: string
  workorder?: string
  asset?: string
  asset_unit?: string
  fullinvoice_id?: string
  msl_sales?: unknown
  tax_exempt?: boolean | null
  overwriteTaxExempt?: unknown
  /** Deductions from the whole document. One that was entered by hand, even 0, replaces the promotion's. */
  overwriteDeductionRatio?: number | null
  overwriteDeductionFixed?: number | null
  promoDeductionRatio?: number | null
  promoDeductionFixed?: number | null
  /** False when the back office rejects the document as it is. `failure_reasons` say why. */
  processable?: boolean | null
  failure_reasons?: readonly string[]
  /** `skip_promos` turns off all promotions, `skipped_promotions` only these. */
  skip_promos?: boolean
  skipped_promotions?: readonly AppliedPromotion[]
}

/** All that a document holds. It is kept, sent and printed in this form. */
export type DocumentRecord = DocumentHeader &
  Deduction &
  Totals &
  Totals<"pre_"> &
  Totals<"return_"> &
  Omit<Sums, keyof Totals> & {
    items: BasketLine[]
    return_items: BasketLine[]
    promotions: readonly AppliedPromotion[]
    priceLists: readonly PriceItem[]
    notes: object
    taxes: Taxes
    shipping_price: number
    shipping_tax: number
    shipping_charge: number
    payment_charge: number
    total_with_charges: number
    /** A payment that the back office records automatically with the invoice. */
    payment?: { amount: number }
    /** The warehouse of this exchange with the van, and when it was first requested (epoch milliseconds). */
    transferredWith?: string
    transferredAt?: number
    /** When the phone last requested the transfer without an answer: the back office may have made it. */
    unansweredAt?: number
  }

/** Leaves these fields out if they are empty. */
const withoutEmpty = <Fields extends DocumentHeader>({ _id, payment_type, comment, ...fields }: Fields) => ({
  ...fields,
  ...(_id && { _id }),
  ...(payment_type && { payment_type }),
  ...(comment && { comment }),
})

/** Gives the class below all fields of a record, without a declaration for each. */
const Fields = class {
  constructor(fields: object) {
    Object.assign(this, fields)
  }
} as new (
  fields: DocumentRecord,
) => DocumentRecord

const copyOfLine = (line: BasketLine): BasketLine => ({
  ...line,
  ...(line.modifiers_groups && {
    modifiers_groups: line.modifiers_groups.map((group) => ({
      ...group,
      modifiers: group.modifiers.map((modifier) => ({ ...modifier })),
    })),
  }),
})

/**
 * A sales document that calculates all its amounts from the sold lines (`items`) and the returned ones
 * (`return_items`). Its own fields are what is stored, sent and printed. After a change of one list, only
 * that one has to be loaded again.
 */
export class INVOICE extends Fields {
  readonly #settings: Pick<LineOptions, "roundDiscountedPriceAtPromo">

  constructor(
    header: DocumentHeader = {},
    promotions: readonly AppliedPromotion[] = [],
    priceLists: readonly PriceItem[] = [],
    settings: Pick<LineOptions, "roundDiscountedPriceAtPromo"> = {},
  ) {
    const { promoDeductionRatio, promoDeductionFixed, ...known } = header
    super({
      ...withoutEmpty(known),
      deductionRatio: known.overwriteDeductionRatio ?? (promoDeductionRatio || 0),
      deductionFixed: known.overwriteDeductionFixed ?? (promoDeductionFixed || 0),
      ...totalsUnder(""),
      ...totalsUnder("pre_"),
      ...totalsUnder("return_"),
      totalAfterDeduction: 0,
      totalDeductedTax: 0,
      totalDeduction: 0,
      totalDeductionBeforeTax: 0,
      items: [],
      return_items: [],
      promotions,
      priceLists,
      notes: {},
      taxes: {},
      shipping_price: 0,
      shipping_tax: 0,
      shipping_charge: 0,
      payment_charge: 0,
      total_with_charges: 0,
    })
    this.#settings = settings
  }

  /** The same document with these changes. Its lines are copies, so the original's stay as they are. */
  copy(changes: Partial<DocumentRecord> = {}) {
    const copy = Object.assign(new INVOICE({}, [], [], this.#settings), this, changes)
    copy.items = copy.items.map(copyOfLine)
    copy.return_items = copy.return_items.map(copyOfLine)
    return copy
  }

  /**
   * Calculates a line with this document's price lists and tax exemption. Without `old`, a sold line loses
   * the promotion that it had.
   */
  addItem<Given extends Line>(line: Given, options: LineOptions = {}) {
    line.tax ??= noTax
    if (!options.isReturn && !(options.old && line.promotions)) {
      const { base_unit_qty } = line as Partial<LineAmounts>
      line.promotions = { isGet: false, taken: 0, free: base_unit_qty, bookings: [] }
    }
    const added = this.calculate(line, options)
    if (!options.isReturn && !options.old) Object.assign(line.promotions ?? {}, { free: added.base_unit_qty })
    return added
  }

  calculate<Given extends Line>(line: Given, options: LineOptions = {}) {
    return calculate(line, this, options)
  }

  calculateTheModifiers(line: Line) {
    calculateTheModifiers(line, this)
  }

  /** Replaces the sold lines. */
  load(lines: readonly Line[], options: LineOptions = this.#settings) {
    Object.assign(this, totalsUnder("pre_"))
    this.#fill("items", lines, "invoice", options)

    this.total = this.items.reduce((total, { line_total }) => total + line_total, 0)
    for (const line of this.items) this.calculateItemDeduction(line)
    const sums = this.totals(this.items, true)
    this.totalAfterDeduction = sums.totalAfterDeduction
    this.totalDeductedTax = sums.totalDeductedTax
    this.totalDeduction = sums.totalDeduction
    this.totalDeductionBeforeTax = sums.totalDeductionBeforeTax
    Object.assign(
      this,
      totalsUnder("pre_", (name) => sums[name]),
    )
    this.pre_discount_amount += sums.totalDeduction
    this.pre_tax_amount -= sums.totalDeductedTax
    this.pre_total -= sums.totalDeduction
    this.#workOutTaxes()
    this.netTotal()
  }

  /** Replaces the returned lines. The document's deduction doesn't apply to them. */
  return_load(lines: readonly Line[]) {
    Object.assign(this, totalsUnder("return_"))
    this.#fill("return_items", lines, "return", { isReturn: true })

    const sums = this.totals(this.return_items)
    Object.assign(
      this,
      totalsUnder("return_", (name) => sums[name]),
    )
    this.#workOutTaxes()
    this.netTotal()
  }

  #fill(
    side: "items" | "return_items",
    lines: readonly Line[],
    kind: BasketLine["class"],
    options: LineOptions,
  ) {
    // `lines` may be the same list that is emptied below.
    const given = [...lines]
    this[side].length = 0
    Object.assign(this, totalsUnder(""))
    for (const line of given) {
      if (!line.tax?.type) line.tax = noTax
      if (options.isReturn) {
        delete line.promotions
        if (typeof line.hidden_price !== "number") delete line.hidden_price
      }
      const added = this.addItem(Object.assign(line, { class: kind }), options)
      const dex = this[side].length
      this[side].push(Object.assign(this.calculateItemDeduction(added), { dex }))
    }
  }

  totals(lines: readonly BasketLine[], withDeduction = false) {
    return sumsOf(lines, withDeduction)
  }

  /** Adds the line's share of the document's deduction. `total` is what the sold lines cost together. */
  calculateItemDeduction<Given extends Line & LineAmounts>(line: Given): Given & LineShare {
    return Object.assign(line, shareOf(line, this, this.total))
  }

  /** Calculated anew from all lines: otherwise the returned ones would be subtracted once more. */
  #workOutTaxes() {
    this.taxes = {}
    if (!this.tax_exempt) for (const line of this.items) addTax(this.taxes, line, line.tax_total)
    this.commulateTaxTotal()
    for (const line of this.return_items) addTax(this.taxes, line, -line.tax_total)
  }

  commulateTaxTotal() {
    deductTaxes(this.taxes, this, this.totalAfterDeduction)
  }

  netTotal() {
    Object.assign(
      this,
      totalsUnder("", (name) => this[`pre_${name}`] - this[`return_${name}`]),
      shippingOf(this),
    )
    const { fee, rate } = this.payment_method ?? {}
    this.payment_charge = fee && rate ? this.total * rate + fee : 0
    this.total_with_charges = this.total + this.payment_charge + this.shipping_charge
  }

  loadPriceLists(priceLists: readonly PriceItem[]) {
    this.priceLists = priceLists
    this.load(this.items)
    this.return_load(this.return_items)
  }

  forgeSerialNumber(identifier: string, count: number, type: string) {
    const prefix = type === "proforma" ? "PRO" : type === "invoice" ? "INV" : undefined
    if (!prefix) throw new BadRequest("Unknown type of invoices")
    return generateActivitySerialNumber(identifier, count, prefix)
  }

  /** What the document holds, as a plain record. */
  toJson() {
    const { totalAfterDeduction, ...fields } = { ...this }
    return withoutEmpty(fields)
  }
}
