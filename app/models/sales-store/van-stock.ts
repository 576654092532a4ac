import { SalesInventorysHelper } from "../../helpers/sales-inventorys-helper"
import { translate } from "../../i18n"
import type { Line } from "../../sales/line"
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
  if (!task.isLimitedByVan) return lines
  const van = new SalesInventorysHelper()
  return lines.map((line) => {
    const { variant_id } = line.variant
    if (variantId && variant_id !== variantId) return line
    const invQty = van.quantityOf(variant_id) ?? line.invQty ?? 0
    return { ...line, invQty, stocks: self.calcVariantStocks(invQty, variant_id, lines) }
  })
}

/** Nobody sells from the van what it doesn't list any more. */
export function checkIsInVan(task: Task, { variant }: Line) {
  if (task.isLimitedByVan && new SalesInventorysHelper().quantityOf(variant.variant_id) === undefined)
    throw new Error(translate("errorsHandler.variants"))
}
