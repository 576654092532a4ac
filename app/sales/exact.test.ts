import { INVOICE } from "./invoice"
import type { Line, Tax } from "./line"

/** A number without any rounding: a fraction of two whole numbers. */
class Exact {
  constructor(
    readonly above: bigint,
    readonly below = 1n,
  ) {}
  /** Takes the decimal digits as they are written, not their binary approximation: 0.16 is 16/100. */
  static of(written: number) {
    const [whole = "", decimals = ""] = String(written).split(".")
    return new Exact(BigInt(whole + decimals), 10n ** BigInt(decimals.length))
  }
  plus = (other: Exact) =>
    new Exact(this.above * other.below + other.above * this.below, this.below * other.below)
  minus = (other: Exact) => this.plus(new Exact(-other.above, other.below))
  times = (other: Exact) => new Exact(this.above * other.above, this.below * other.below)
  over = (other: Exact) => this.times(new Exact(other.below, other.above))
  isBelow = (other: Exact) => this.above * other.below < other.above * this.below
}
const [none, one] = [Exact.of(0), Exact.of(1)]
const least = (a: Exact, b: Exact) => (a.isBelow(b) ? a : b)
const sum = (numbers: Exact[]) => numbers.reduce((total, number) => total.plus(number), none)

/** Checks that an amount differs from the exact one by no more than half a unit for each rounding. */
const expectRight = (amount: number, exact: Exact, roundings: number, what: string) => {
  const difference = new Exact(BigInt(amount)).minus(exact)
  const size = difference.isBelow(none) ? none.minus(difference) : difference
  const allowed = Exact.of(roundings).over(Exact.of(2))
  if (allowed.isBelow(size))
    throw new Error(`${what}: ${amount} is ${Number(size.above) / Number(size.below)} off`)
}

const random = (seed: number) => () => {
  // A linear congruential generator: the same documents in each run.
  seed = (seed * 1103515245 + 12345) % 2147483648
  return seed / 2147483648
}

test("every amount of any document is that of exact fractions, but for the roundings", () => {
  const next = random(18)
  const pick = <Value>(...values: Value[]) => values[Math.floor(next() * values.length)]!
  const whole = (from: number, to: number) => from + Math.floor(next() * (to - from + 1))

  const anyTax = (): Tax => ({
    type: pick("additive", "inclusive", "N/A"),
    rate: pick(0, 0.04, 0.05, 0.16, 0.075),
    name: pick("one", "other"),
  })
  const anyLine = (): Line => ({
    qty: pick(whole(1, 40), whole(1, 40) / 8),
    measureunit: { factor: pick(1, 6, 12, 48) },
    price: whole(0, 90_000),
    variant: { variant_id: "v", product_id: "p" },
    tax: anyTax(),
    overwritePrice: pick(null, null, whole(0, 90_000)),
    promotions: pick(null, { lineDeductionRatio: pick(0.1, 0.125, 0.33), lineDeductionFixed: whole(0, 500) }),
  })

  /** The exact amounts of a line: price less promotion, times quantity, with tax. */
  const byTheBook = ({ qty, measureunit, price, overwritePrice, promotions, tax }: Line) => {
    const quantity = Exact.of(qty).times(Exact.of(measureunit.factor))
    const full = Exact.of(price)
    const { lineDeductionRatio, lineDeductionFixed } = promotions ?? {}
    const reduced = full
      .times(one.minus(Exact.of(lineDeductionRatio ?? 0)))
      .minus(Exact.of(lineDeductionFixed ?? 0))
    const promoted = reduced.isBelow(none) ? none : reduced
    const charged = typeof overwritePrice === "number" ? Exact.of(overwritePrice) : promoted
    const rate = Exact.of(tax?.rate ?? 0)
    const isWithin = tax?.type === "inclusive"
    const net = isWithin ? charged.over(one.plus(rate)) : charged
    const unitTax = net.times(rate)
    return {
      subtotal: full.times(quantity),
      taxable: charged.times(quantity),
      tax: unitTax.times(quantity),
      total: net.plus(unitTax).times(quantity),
      quantity: qty * measureunit.factor,
    }
  }

  for (let round = 0; round < 1500; round++) {
    const header = {
      overwriteDeductionRatio: pick(null, 0.05, 0.3),
      overwriteDeductionFixed: pick(null, whole(0, 100_000)),
    }
    const lines = Array.from({ length: whole(1, 6) }, anyLine)
    const expected = lines.map(byTheBook)
    const invoice = new INVOICE(header)
    invoice.load(lines, { old: true })

    for (const [place, line] of invoice.items.entries()) {
      const { taxable, tax, total } = expected[place]!
      expectRight(line.taxable_subtotal, taxable, 1, "taxable_subtotal")
      expectRight(line.tax_total, tax, 1, "tax_total")
      expectRight(line.line_total, total, 1, "line_total")
      expectRight(line.total_before_tax, total.minus(tax), 1, "total_before_tax")
    }

    const all = sum(expected.map(({ total }) => total))
    const ratio = Exact.of(header.overwriteDeductionRatio ?? 0)
    const fixed = Exact.of(header.overwriteDeductionFixed ?? 0)
    const taken = least(all, all.times(ratio).plus(fixed))
    const left = all.above ? one.minus(taken.over(all)) : one
    const taxes = sum(expected.map(({ tax }) => tax)).times(left)
    const count = lines.length
    // Each line is rounded, and so is its share of the document's deduction.
    expectRight(invoice.pre_total, all.minus(taken), 2 * count, "pre_total")
    expectRight(invoice.pre_tax_amount, taxes, 3 * count, "pre_tax_amount")
    expectRight(invoice.pre_subtotal, sum(expected.map(({ subtotal }) => subtotal)), count, "pre_subtotal")
    // Here the price of a unit is rounded before it is multiplied.
    const units = expected.reduce((total, { quantity }) => total + quantity, 0)
    const taxable = sum(expected.map((line) => line.taxable))
    expectRight(invoice.pre_taxable_subtotal, taxable, units + count, "pre_taxable_subtotal")
  }
})
