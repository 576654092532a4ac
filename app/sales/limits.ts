import type { BasketLine, Line } from "./line"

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

type Stocked = Pick<BasketLine, "stocks" | "measureunit" | "base_unit_qty">

/** How many whole units of a line the van has left for it. */
export const unitsInVan = ({ stocks, measureunit }: Pick<Stocked, "stocks" | "measureunit">) =>
  Math.floor((stocks ?? 0) / measureunit.factor)

/** As much of a wished quantity as the van can give. Where it can't give anything, that is said elsewhere. */
export const withinVan = (quantity: number, line: Pick<Stocked, "stocks" | "measureunit">) => {
  const most = unitsInVan(line)
  return most >= 1 ? Math.min(quantity, most) : quantity
}

/** Whether the van has one more unit for a line that isn't in the basket yet. */
export const isOneMoreInVan = ({ stocks, measureunit, base_unit_qty }: Stocked) =>
  ((stocks ?? 0) - base_unit_qty) / measureunit.factor >= 1

type Credit = {
  readonly isConnected: boolean
  /** Since the phone was offline, nobody has asked the back office. */
  readonly wasOffline: boolean
  /** What the client owes; nothing where nobody knows. */
  readonly balance: number | undefined
  /** Some clients have none. */
  readonly limit: number | null | undefined
  /** What the document would add. */
  readonly total: number
}

/**
 * Why a client can't buy on credit now: what he owes isn't known, and can be asked ("unknown") or not ("offline"), his
 * credit is used up, or the document goes beyond what is left of it.
 */
export function creditProblem({ isConnected, wasOffline, balance, limit, total }: Credit) {
  const hasLimit = (limit ?? null) !== null
  if (balance === undefined) {
    if (isConnected) return hasLimit || wasOffline ? "unknown" : undefined
    return hasLimit ? "offline" : undefined
  }
  if (!hasLimit) return undefined
  const left = Number(limit) - balance
  if (left < 0) return "usedUp"
  return left < total ? "exceeded" : undefined
}
