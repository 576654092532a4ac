import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useState } from "react"
import { useStores } from "../../models"

type Open = ReturnType<typeof useStores>["salesPaymentStore"]["invoiceArrayById"]
const isOther = ([own]: Open, [open]: Open) => own !== undefined && own._id !== open?._id

/**
 * The invoice that a screen is about. It stays the same if another one was opened meanwhile, such as from a
 * notification. Only for observers.
 */
export const useScreenInvoice = () => {
  const { salesPaymentStore } = useStores()
  const [own] = useState(salesPaymentStore.invoiceArrayById)
  useFocusEffect(
    useCallback(() => {
      if (isOther(own, salesPaymentStore.invoiceArrayById)) salesPaymentStore.setInvoiceCardById(own)
    }, [own, salesPaymentStore]),
  )
  const open = salesPaymentStore.invoiceArrayById
  return (isOther(own, open) ? own : open)[0]
}
