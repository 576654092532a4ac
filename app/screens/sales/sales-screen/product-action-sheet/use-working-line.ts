import { useRef, useState } from "react"
import { useStores } from "../../../../models"
import { allowedPrice, isOneMoreInVan, unitsInVan, withinVan } from "../../../../sales/limits"
import type { BasketLine, MeasureUnit } from "../../../../sales/line"
import { a2e, isUnreadable, readNumber, roundPrice } from "../../../../utils"
import { findByBarcode } from "../../../../utils/barcodes"

/** A price that is being typed, in units of the currency for one piece. */
export type PriceEdit = { readonly lineId: string | undefined; readonly text: string }

/** The variant whose barcode was searched, or else the default one, or else the first. */
const firstChoice = (lines: readonly BasketLine[], barcode: string) =>
  findByBarcode(a2e(barcode), (code) => lines.find(({ variant }) => code && variant.barcode === code)) ??
  lines.find(({ variant }) => variant.default) ??
  lines[0]

/**
 * The lines that the open product could add to the basket, and the chosen one. Typed values count at once,
 * without a blur; an invalid one must be corrected first. The calling component has to be an observer.
 */
export const useWorkingLine = (barcode: string) => {
  const { representativeStore, salesStore } = useStores()
  const { permissions } = representativeStore.repData
  const currentLines = () => salesStore.calculationSdk[salesStore.kind.lines]
  const lines = currentLines()
  const [selectedId, setSelectedId] = useState(() => firstChoice(lines, barcode)?._id)
  const [priceEdit, setPriceEdit] = useState<PriceEdit>()
  const [typedQuantity, setTypedQuantity] = useState<string>()

  /** The quantities that a bigger unit has reduced. They are restored with a smaller unit. */
  const wanted = useRef(new Map<string | undefined, number>()).current

  const selectedOf = (some: readonly BasketLine[]) => some.find(({ _id }) => _id === selectedId) ?? some[0]
  const selected = selectedOf(lines)
  const indexOf = (line: BasketLine) => lines.findIndex(({ _id }) => _id === line._id)
  const { isFromVan } = salesStore
  const isUnloaded = salesStore.basketStructure === "unload"
  // Promotions can lead to fractions of a unit.
  const isWhole = salesStore.kind.route === "salesInvoice" && !salesStore.isPromotion

  /** The typed price of a line, within the allowed limits. */
  const writtenPrice = (line: BasketLine) => {
    const { lineId, text } = priceEdit ?? {}
    if (lineId !== line._id || !text || isUnreadable(text)) return undefined
    return allowedPrice(readNumber(text), line, permissions)
  }
  const endPriceEdit = () => {
    if (isUnreadable(priceEdit?.text)) return
    const line = lines.find(({ _id }) => _id === priceEdit?.lineId)
    const price = line && writtenPrice(line)
    if (line && price !== undefined) salesStore.updateVariantOverWritePriceFunc(indexOf(line), price)
    setPriceEdit(undefined)
  }

  const read = readNumber(typedQuantity ?? "")
  const typed = isWhole ? Math.floor(read) : read
  /** The typed quantity, within what the van has. */
  const wished = () => {
    if (!selected || !typed) return undefined
    const quantity = typed < 0 ? 1 : typed
    return isFromVan ? withinVan(quantity, selected, isUnloaded) : quantity
  }
  const isTooMuch = typed > (wished() ?? typed)
  const total = () => {
    if (!selected) return 0
    const price = writtenPrice(selected)
    const overwritePrice = price === undefined ? selected.overwritePrice : roundPrice(price)
    const line = { ...selected, qty: wished() ?? selected.qty, overwritePrice }
    return salesStore.calculationSdk.calculate(line).line_total
  }
  const assignQuantity = () => {
    if (isUnreadable(typedQuantity)) return
    const quantity = wished()
    if (selected && quantity !== undefined) {
      salesStore.assignVaraintQuantity(indexOf(selected), quantity)
      wanted.delete(selected._id)
    }
    setTypedQuantity(undefined)
  }

  const endTyping = () => {
    endPriceEdit()
    assignQuantity()
  }

  return {
    lines,
    selected,
    /** The total of the chosen line, including values that are being typed. */
    total: total(),
    isFromVan,
    /** How many units of the chosen line the van has left. */
    inVan: selected ? unitsInVan(selected, isUnloaded) : 0,
    isWhole,
    priceEdit,
    setPriceEdit,
    endPriceEdit,
    typedQuantity,
    /**
     * Whether the van has less than the typed quantity: the corrected one is shown before it can be added.
     */
    isTooMuch,
    // After a typed 0, the previous quantity must not be added.
    isReadable: !isUnreadable(typedQuantity) && typed !== 0 && !isTooMuch && !isUnreadable(priceEdit?.text),
    setTypedQuantity,
    assignQuantity,

    select(lineId: string | undefined) {
      endTyping()
      setSelectedId(lineId)
    },
    step(change: number) {
      endTyping()
      setTypedQuantity(undefined)
      // The typed quantity was only just stored. It may be 1, or all that the van has.
      const line = selectedOf(currentLines())
      if (!line || !(change < 0 ? line.qty > 1 : !isFromVan || isOneMoreInVan(line))) return
      salesStore.updateVariantQuantity(indexOf(line), change)
      wanted.delete(line._id)
    },
    restorePrice(line: BasketLine) {
      salesStore.updateVariantOverWritePriceFunc(indexOf(line), null)
    },
    updateMeasureUnit(unit: MeasureUnit) {
      endPriceEdit()
      // The typed quantity applies to the new unit.
      if (selected && typed > 0) wanted.set(selected._id, typed)
      if (!isUnreadable(typedQuantity)) setTypedQuantity(undefined)
      salesStore.updateMesureUnit(unit)
      // In a bigger unit, the same number may be more than the van has.
      currentLines().forEach((line, index) => {
        const wish = wanted.get(line._id) ?? line.qty
        const qty = isFromVan ? withinVan(wish, line, isUnloaded) : wish
        if (qty < wish) wanted.set(line._id, wish)
        else wanted.delete(line._id)
        if (qty !== line.qty) salesStore.assignVaraintQuantity(index, qty)
      })
    },
    /** The chosen line, including values that were being typed. */
    finish() {
      endTyping()
      return selectedOf(currentLines())
    },
  }
}
