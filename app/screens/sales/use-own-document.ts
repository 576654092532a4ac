import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useRef, useState } from "react"
import { useScreenClient } from "../../components/screen-client"
import { useStores } from "../../models"

/**
 * For a screen on which a document is made for the selected client. What is sold from a work order names it: a screen that
 * was open before the order stays beneath.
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
 * For a screen about the document that is being made: the one of a route or, without one, what is being made as it opens.
 * Something that was made over it, such as an order from a notification, has taken the store with it. The answer is to be
 * called whenever the screen shows. It begins the screen's own document again where it has to, and answers whether it did.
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

/** For a screen over the basket, such as the free items of a promotion: what is chosen there goes into that basket. */
export const useBasketBeneath = () => {
  const { salesStore } = useStores()
  const begin = useOwnDocument()
  useFocusEffect(
    useCallback(() => {
      if (begin()) void salesStore.setupBasket()
    }, [begin, salesStore]),
  )
}
