import { useEffect, useMemo, useState } from "react"
import { useScreenInvoice } from "../../../components/screen-client"
import { useStores } from "../../../models"
import { asMeasureUnit } from "../../../models/sales-store/catalogue"
import { returnableUnits } from "../../../sales/limits"
import type { BasketLine } from "../../../sales/line"
import { type Returned, returnedDocument } from "../../../sales/returned-document"

/**
 * The returned lines of the open invoice, by their indexes, and the resulting document. The calling component
 * has to be an observer.
 */
export const useReturnedLines = () => {
  const { salesPaymentStore } = useStores()
  const invoice = useScreenInvoice()
  useEffect(() => {
    // If this fails, only the units of the lines can be chosen.
    salesPaymentStore.getParentSalesMeasureUnits().catch(() => {})
  }, [salesPaymentStore])
  const baseUnits = salesPaymentStore.parentSalesMeasureUnit.map(asMeasureUnit)

  // The lines of an issued invoice have the same form as those of a basket.
  const lines = (invoice?.items ?? []) as unknown as readonly BasketLine[]
  const [chosen, setChosen] = useState<ReadonlyMap<number, Returned>>(new Map())

  const document = useMemo(() => returnedDocument(lines, chosen), [lines, chosen])

  return {
    invoice,
    lines,
    chosen,
    document,
    unitsOf(place: number) {
      const line = lines[place]
      return line ? returnableUnits(line, baseUnits) : []
    },
    /** Without `returned`, the line isn't returned. */
    choose(place: number, returned?: Returned) {
      const next = new Map(chosen)
      if (returned) next.set(place, returned)
      else next.delete(place)
      setChosen(next)
    },
  }
}
