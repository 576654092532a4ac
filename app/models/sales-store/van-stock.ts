import { SalesInventorysHelper } from "../../helpers/sales-inventorys-helper"
import { translate } from "../../i18n"
import { unitsInVan } from "../../sales/limits"
import type { BasketLine, Line } from "../../sales/line"
import type { KeptBasket } from "./kept-basket"
import type { Task } from "./sales-state"

/**
 * Sets in the lines of a variant, or in all lines, what the van has left beyond the whole basket. It can be
 * below zero: the controls on the screen limit quantities, not the basket.
 */
export function withStocks<Given extends Line>(
  self: KeptBasket,
  task: Task,
  lines: readonly Given[],
  variantId?: string,
): readonly Given[] {
  if (!task.isFromVan) return lines
  const van = new SalesInventorysHelper()
  return lines.map((line) => {
    const { variant_id } = line.variant
    if (variantId && variant_id !== variantId) return line
    const invQty = van.quantityOf(variant_id) ?? line.invQty ?? 0
    return { ...line, invQty, stocks: self.calcVariantStocks(invQty, variant_id, lines) }
  })
}

/** Reduces an unload to what the van still holds: goods may have been sold since it was begun. */
export function stillInVan(task: Task, lines: readonly BasketLine[] = []): readonly BasketLine[] {
  if (task.basketStructure !== "unload") return lines
  const van = new SalesInventorysHelper()
  const left = new Map<string, number>()
  return lines.flatMap((line) => {
    const { measureunit, variant } = line
    const stocks = left.get(variant.variant_id) ?? van.quantityOf(variant.variant_id) ?? line.invQty ?? 0
    const qty = Math.min(line.qty, unitsInVan({ stocks, measureunit }, true))
    left.set(variant.variant_id, stocks - qty * measureunit.factor)
    return qty > 0 ? [{ ...line, qty }] : []
  })
}

/** Fails if the van doesn't list the variant any more. */
export function checkIsInVan(task: Task, { variant }: Line) {
  if (task.isFromVan && new SalesInventorysHelper().quantityOf(variant.variant_id) === undefined)
    throw new Error(translate("errorsHandler.variants"))
}
