import { useEffect, useMemo, useState } from "react"
import { useStores } from "../../../models"
import { asMeasureUnit } from "../../../models/sales-store/catalogue"
import { INVOICE } from "../../../sales/invoice"
import { chargedTax, returnableUnits } from "../../../sales/limits"
import type { BasketLine, MeasureUnit } from "../../../sales/line"

/** So many of a unit. */
export type Returned = { readonly qty: number; readonly measureunit: MeasureUnit }

/** What comes back of the open invoice, by the places of its lines, and the document that it makes. To be used by observers. */
export const useReturnedLines = () => {
  const { salesPaymentStore } = useStores()
  const [invoice] = salesPaymentStore.invoiceArrayById
  useEffect(() => {
    // Without them, only the units of the lines can be chosen.
    salesPaymentStore.getParentSalesMeasureUnits().catch(() => {})
  }, [salesPaymentStore])
  const baseUnits = salesPaymentStore.parentSalesMeasureUnit.map(asMeasureUnit)

  // They are lines as the engine makes them, which have been to the back office.
  const lines = (invoice?.items ?? []) as unknown as readonly BasketLine[]
  const [chosen, setChosen] = useState<ReadonlyMap<number, Returned>>(new Map())

  /** Made anew for each choice: nothing of an earlier one is left in it. */
  const document = useMemo(() => {
    const back = lines.flatMap((line, place) => {
      const returned = chosen.get(place)
      // At the price that was paid.
      const changes = {
        checked: true,
        returned_from_item_index: place,
        overwritePrice: line.discounted_price,
        tax: chargedTax(line),
      }
      return returned ? { ...line, ...returned, ...changes } : []
    })
    const made = new INVOICE().copy({ return_items: back })
    made.return_load(made.return_items)
    return made
  }, [lines, chosen])

  return {
    invoice,
    lines,
    chosen,
    document,
    unitsOf(place: number) {
      const line = lines[place]
      return line ? returnableUnits(line, baseUnits) : []
    },
    /** Without anything, the line stays with the client. */
    choose(place: number, returned?: Returned) {
      const next = new Map(chosen)
      if (returned) next.set(place, returned)
      else next.delete(place)
      setChosen(next)
    },
  }
}
