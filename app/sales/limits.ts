import type { BasketLine, Line, MeasureUnit } from "./line"

/** What a representative may do with prices. */
export type PriceRights = {
  readonly repCanSellAboveProductPrice: boolean
  readonly repCanSellBelowProductPrice: boolean
  readonly repCanSellZeroProductPrice: boolean
}

type Priced = Pick<Line, "price" | "overwritePrice">

/**
 * The price of a line after the representative has entered another one (`written`), in units of the currency.
 * If the representative isn't allowed to charge that, the current price stays.
 */
export function allowedPrice(written: number, { price }: Priced, rights: PriceRights) {
  const current = price / 1000
  const isAllowed =
    written >= 0 &&
    ((rights.repCanSellAboveProductPrice && written > current) ||
      (rights.repCanSellBelowProductPrice && written < current))
  return isAllowed ? written : current
}

/** Whether a line is free although the representative isn't allowed to give products away. */
export const isForbiddenGift = ({ price, overwritePrice }: Priced, rights: PriceRights) =>
  !rights.repCanSellZeroProductPrice && (price === 0 || overwritePrice === 0)

/** Adds or subtracts without the error of binary fractions: 2.3 - 1 would be 1.2999999999999998. */
export const stepped = (quantity: number, change: number) => Number((quantity + change).toPrecision(12))

// Calculated stocks have the same errors.
const inThousandths = (quantity: number) => Math.round(quantity * 1000) / 1000

type Stocked = Pick<BasketLine, "stocks" | "measureunit" | "base_unit_qty">

/**
 * How many units of a line the van has left. Only whole units can be sold. When unloading, a fraction of a
 * base unit counts too, such as half a kilo.
 */
export const unitsInVan = (
  { stocks, measureunit }: Pick<Stocked, "stocks" | "measureunit">,
  isUnloaded = false,
) => {
  const units = inThousandths((stocks ?? 0) / measureunit.factor)
  return isUnloaded && measureunit.factor === 1 ? units : Math.floor(units)
}

type Counted = { variant: { variant_id: string }; qty: number; measureunit: { factor: number } }

/** How much of a variant the basket holds, in the variant's base unit. */
export const getVariantQty = (variantId: string, lines: readonly Counted[]) =>
  lines
    .filter(({ variant }) => variant.variant_id === variantId)
    .reduce((total, { qty, measureunit }) => total + qty * measureunit.factor, 0)

/** Limits a quantity to what the van has. With nothing in the van, the quantity stays as it is. */
export const withinVan = (
  quantity: number,
  line: Pick<Stocked, "stocks" | "measureunit">,
  isUnloaded = false,
) => {
  const most = unitsInVan(line, isUnloaded)
  return most > 0 ? Math.min(quantity, most) : quantity
}

/** Whether the van has one more unit for a line that isn't in the basket yet. */
export const isOneMoreInVan = ({ stocks, measureunit, base_unit_qty }: Stocked) =>
  inThousandths(((stocks ?? 0) - base_unit_qty) / measureunit.factor) >= 1

type Kept = Pick<Line, "limit"> & Pick<Stocked, "stocks" | "measureunit"> & { readonly qty: number }

/**
 * How many units, also fractions, can be added to a line in the basket. The limits are what the van has left
 * beyond the basket, where the stock counts, and for a free item what its promotion still gives.
 */
export const unitsBeyond = ({ stocks, measureunit, limit, qty }: Kept, isLimitedByVan = true) =>
  Math.min(
    isLimitedByVan ? inThousandths((stocks ?? 0) / measureunit.factor) : Number.POSITIVE_INFINITY,
    limit === undefined ? Number.POSITIVE_INFINITY : inThousandths(limit - qty),
  )

/** Whether a line that is in the basket can be raised to this quantity. It can always be lowered. */
export const canAddUnits = (line: Kept, quantity: number, isLimitedByVan = true) =>
  quantity <= line.qty || inThousandths(quantity - line.qty) <= unitsBeyond(line, isLimitedByVan)

type Sold = {
  readonly qty: number
  readonly base_unit_qty: number
  readonly returned_base_unit_qty?: number | null
  readonly measureunit: MeasureUnit
}

/** Only whole cartons can be returned, but also a fraction of a base unit, such as half a kilo. */
const wholeUnits = (baseUnits: number, { factor }: MeasureUnit) =>
  factor === 1 ? baseUnits : Math.floor(inThousandths(baseUnits / factor))

/**
 * What can still be returned of a sold line: how many of its own unit, and how many base units. A unit of
 * which nothing is left isn't offered.
 */
export function returnableUnits(line: Sold, baseUnits: readonly MeasureUnit[]) {
  const { base_unit_qty, returned_base_unit_qty: returned, measureunit } = line
  const left = stepped(base_unit_qty, -(returned || 0))
  const own = { unit: measureunit, most: returned ? wholeUnits(left, measureunit) : line.qty }
  const base = baseUnits.find(({ _id }) => _id === measureunit.parent) ?? baseUnits[0]
  const units = measureunit.factor > 1 && base ? [own, { unit: base, most: left }] : [own]
  return units.filter(({ most }) => most > 0)
}

type Credit = {
  readonly isConnected: boolean
  /** Whether the phone was offline since its clock was last compared with the back office's. */
  readonly wasOffline: boolean
  /** Whether the client's balance was requested, and the request failed. */
  readonly isBalanceMissing: boolean
  /** What the client owes, as far as this phone knows. */
  readonly balance: number
  /** The client's credit limit. Some clients have none. */
  readonly limit: number | null | undefined
  /** What the document would add to the balance. */
  readonly total: number
}

/**
 * Why a client can't buy on credit now: the balance couldn't be fetched, and the phone is online ("unknown")
 * or offline ("offline"), the credit is used up, or the document exceeds what is left of it. While the
 * balance was never requested, the client can buy: a van also sells without a network.
 */
export function creditProblem({
  isConnected,
  wasOffline,
  isBalanceMissing,
  balance,
  limit,
  total,
}: Credit): "unknown" | "offline" | "usedUp" | "exceeded" | undefined {
  const hasLimit = (limit ?? null) !== null
  if (isBalanceMissing && isConnected && wasOffline) return "unknown"
  if (!hasLimit) return undefined
  if (isBalanceMissing && !isConnected) return "offline"
  const left = Number(limit) - balance
  if (left < 0) return "usedUp"
  return left < total ? "exceeded" : undefined
}

type Account = {
  readonly enable_invoice_balance_limit?: boolean | null
  readonly invoice_balance_limit?: number | null
  readonly enable_payment_terms_grace_period_days?: boolean | null
}

/** Whether the client's debt is checked for every invoice, even for one that is paid at once. */
export const isDebtLimited = (account: Account) =>
  Boolean(account.enable_invoice_balance_limit || account.enable_payment_terms_grace_period_days)

type Debt = { readonly total_balance?: number; readonly total_invoice_exceeding_grace?: number }

/**
 * Why a client gets no invoice of any amount: the debt is too high ("overdrawn"), or more than `tolerated` is
 * overdue beyond the grace period ("late").
 */
export function debtProblem(
  account: Account,
  debt: Debt = {},
  tolerated = 0,
): "overdrawn" | "late" | undefined {
  const { total_balance: owed = 0, total_invoice_exceeding_grace: late = 0 } = debt
  if (account.enable_invoice_balance_limit && owed > (account.invoice_balance_limit ?? 0)) return "overdrawn"
  return account.enable_payment_terms_grace_period_days && late > tolerated ? "late" : undefined
}

/** Whether a document is more than what is left of a client's credit. */
export const isBeyondCredit = ({ balance, limit, total }: Pick<Credit, "balance" | "limit" | "total">) =>
  (limit ?? null) !== null && Number(limit) - balance < total
