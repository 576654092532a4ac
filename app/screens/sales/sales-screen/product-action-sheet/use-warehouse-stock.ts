import { useState } from "react"
import { useStores } from "../../../../models"

/**
 * The main warehouse's stock in base units, once it was requested. `qty` is undefined if the warehouse
 * doesn't know the variant.
 */
export type FetchedStock = { readonly qty: number | null | undefined } | "asking" | undefined

/** The stock of one variant. For another variant, it has to be requested again. */
export const useWarehouseStock = (variantId: string | undefined) => {
  const { representativeStore, salesStore } = useStores()
  const [answer, setAnswer] = useState<{ variantId: string; stock: FetchedStock }>()

  const ask = async () => {
    if (!variantId) return
    const show = (stock: FetchedStock) => setAnswer({ variantId, stock })
    const showUnlessLate = (stock: FetchedStock) =>
      setAnswer((current) => (current?.variantId === variantId ? { variantId, stock } : current))
    show("asking")
    try {
      const warehouse_id = representativeStore.repData.assignedMainWarehouse
      const [row] = await salesStore.getSalesInventory({ variant_id: variantId, warehouse_id })
      showUnlessLate({ qty: row && (row.qty ?? null) })
    } catch {
      // Without an answer, the button that asks for the stock comes back.
      showUnlessLate(undefined)
    }
  }
  return [answer?.variantId === variantId ? answer?.stock : undefined, ask] as const
}
