import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useRef, useState } from "react"
import { useScreenClient } from "../../components/screen-client"
import { useStores } from "../../models"

/**
 * For a screen that makes a document for the selected client. The document refers to the open work order: if
 * that has changed, navigation must not return to this screen, but open a new one.
 */
export const useClientOfDocument = () => {
  const { serviceStore } = useStores()
  const [order] = useState(serviceStore.selectedWorkOrder._id)
  useScreenClient(
    false,
    useCallback(() => serviceStore.selectedWorkOrder._id !== order, [order, serviceStore]),
  )
}

/**
 * For a screen about the document of `route` or, without it, the present one. A document that was made above
 * the screen, such as from a notification, replaces it in the store. Call the returned function whenever the
 * screen is shown: it restores the screen's own document if necessary, and returns whether it did.
 */
export const useOwnDocument = (route?: string) => {
  const { salesStore } = useStores()
  const own = useRef({
    route: route ?? salesStore.kind.route,
    opening: route ? 0 : salesStore.openings,
    isPaidAtOnce: salesStore.cashSalesInvoice,
  })
  useClientOfDocument()
  return useCallback(() => {
    if (own.current.opening === salesStore.openings) return false
    salesStore.setupStructure(own.current.route)
    salesStore.updateCashSalesInvoice(own.current.isPaidAtOnce)
    own.current.opening = salesStore.openings
    return true
  }, [salesStore])
}

/** For a screen above the basket, such as a promotion's free items: its choices go into that basket. */
export const useBasketBeneath = () => {
  const { salesStore } = useStores()
  const begin = useOwnDocument()
  useFocusEffect(
    useCallback(() => {
      if (begin()) void salesStore.setupBasket()
    }, [begin, salesStore]),
  )
}
