import type { Line } from "./line"

/** The price of a variant in the client's price list. */
export type PriceItem = { readonly variant_id: string; readonly price: number }

const byVariant = new WeakMap<readonly PriceItem[], ReadonlyMap<string, number>>()
/** Kept as a map: every edit looks up the price of each line, and a price list may be long. */
const pricesIn = (items: readonly PriceItem[]) => {
  const known = byVariant.get(items) ?? new Map(items.map(({ variant_id, price }) => [variant_id, price]))
  byVariant.set(items, known)
  return known
}

/** The client's own price of the variant, also 0. Without one, the catalogue's. */
export const resolveItemPrice = (
  { variant, backupPrice, price }: Pick<Line, "variant" | "backupPrice" | "price">,
  priceLists: readonly PriceItem[],
) => pricesIn(priceLists).get(variant.variant_id) ?? backupPrice ?? price

/** The price after the promotion of the line. A fixed price only ever lowers it. */
export function getDiscountedPrice({ price, promotions }: Pick<Line, "price" | "promotions">) {
  const { promoPrice, lineDeductionRatio, lineDeductionFixed, lineFixedPrice } = promotions ?? {}
  const full = promoPrice ?? price
  if (!lineDeductionRatio && !lineDeductionFixed && (lineFixedPrice ?? null) === null) return full
  const reduced = Math.max(0, full - full * (lineDeductionRatio || 0) - (lineDeductionFixed || 0))
  return Math.min(reduced, lineFixedPrice ?? reduced)
}
