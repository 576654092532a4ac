import type { BasketLine, Line, MeasureUnit } from "./line"

/** What a representative may do with prices. */
export type PriceRights = {
  readonly repCanSellAboveProductPrice: boolean
  readonly repCanSellBelowProductPrice: boolean
  readonly repCanSellZeroProductPrice: boolean
}

type Priced = Pick<Line, "price" | "overwritePrice">

/**
 * The price that a line gets when somebody writes another one, in units of the currency. What he may not charge leaves it
 * at its own.
 */
export function allowedPrice(written: number, { price }: Priced, rights: PriceRights) {
  const current = price / 1000
  const isAllowed =
    written >= 0 &&
    ((rights.repCanSellAboveProductPrice && written > current) ||
      (rights.repCanSellBelowProductPrice && written < current))
  return isAllowed ? written : current
}

/** Whether a line gives something away that the representative has to sell. */
export const isForbiddenGift = ({ price, overwritePrice }: Priced, rights: PriceRights) =>
  !rights.repCanSellZeroProductPrice && (price === 0 || overwritePrice === 0)

/** One more, or one less. Binary fractions would make 1.2999999999999998 of 2.3 less 1. */
export const stepped = (quantity: number, change: number) => Number((quantity + change).toPrecision(12))

// What is left of a stock has such fractions, too.
const inThousandths = (quantity: number) => Math.round(quantity * 1000) / 1000

type Stocked = Pick<BasketLine, "stocks" | "measureunit" | "base_unit_qty">

/**
 * How many units of a line the van has left for it. Whole ones are sold. All that is left can be unloaded, be it half a
 * kilo.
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

/** As much of a wished quantity as the van can give. Where it can't give anything, that is said elsewhere. */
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
 * How many units, and parts of one, a line that is in the basket can grow by: what the van has left beyond it, where that
 * counts, and of a free item what its promotion still gives.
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

/** Cartons come back whole. A base unit is the smallest that there is: half a kilo is all of a rest. */
const wholeUnits = (baseUnits: number, { factor }: MeasureUnit) =>
  factor === 1 ? baseUnits : Math.floor(inThousandths(baseUnits / factor))

/**
 * What can still come back of a line that was sold: as so many of its own unit, and as so many base units. A unit of which
 * not one is left can't be chosen.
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
  /** Since the phone was offline, nobody has asked the back office. */
  readonly wasOffline: boolean
  /** Whether the back office was asked what the client owes, and didn't answer. */
  readonly isBalanceMissing: boolean
  /** What he owes, as far as this phone knows. */
  readonly balance: number
  /** The client's credit limit. Some clients have none. */
  readonly limit: number | null | undefined
  /** What the document would add to the balance. */
  readonly total: number
}

/**
 * Why a client can't buy on credit now: what he owes was asked in vain, and can be asked again ("unknown") or not
 * ("offline"), his credit is used up, or the document goes beyond what is left of it. Where nobody has asked yet, or
 * could, he buys: a van sells where there is no network.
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

/** Whether it matters for each invoice what somebody owes, also where he pays it at once. */
export const isDebtLimited = (account: Account) =>
  Boolean(account.enable_invoice_balance_limit || account.enable_payment_terms_grace_period_days)

type Debt = { readonly total_balance?: number; readonly total_invoice_exceeding_grace?: number }

/**
 * Why a client gets no invoice, whatever it comes to: he owes too much ("overdrawn"), or more than is tolerated for too
 * long ("late").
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
