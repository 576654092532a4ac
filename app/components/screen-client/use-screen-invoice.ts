import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useState } from "react"
import { useStores } from "../../models"

type Open = ReturnType<typeof useStores>["salesPaymentStore"]["invoiceArrayById"]
const isOther = ([own]: Open, [open]: Open) => own !== undefined && own._id !== open?._id

/**
 * For a screen about the open invoice, which it answers: it stays about that one, also when somebody has looked at another
 * one meanwhile, to which a notification had led. To be used by observers.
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
