import { SalesInventorysHelper } from "../../helpers/sales-inventorys-helper"
import { translate } from "../../i18n"
import { unitsInVan } from "../../sales/limits"
import type { BasketLine, Line } from "../../sales/line"
import type { KeptBasket } from "./kept-basket"
import type { Task } from "./sales-state"

/**
 * Tells the lines of a variant, or all, what the van has left of it beyond the whole basket. That can be less than nothing:
 * the controls keep people from it, not the basket.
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

/** An unload can wait for a day. What was sold since isn't in the van any more, and goes out of it. */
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

/** Nobody sells from the van what it doesn't list any more. */
export function checkIsInVan(task: Task, { variant }: Line) {
  if (task.isFromVan && new SalesInventorysHelper().quantityOf(variant.variant_id) === undefined)
    throw new Error(translate("errorsHandler.variants"))
}
