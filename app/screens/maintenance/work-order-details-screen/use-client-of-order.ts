import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useEffect, useState } from "react"
import { useNavigation } from "../../../components/navigating"
import { useStores } from "../../../models"
import { reportError } from "../../../platform/crash-reporter"
import { showFailure } from "../../../utils"

/** Whoever opens a work order works with its client: visits and documents that begin there are his. */
export const useClientOfOrder = () => {
  const { authStore, mapStore, serviceStore, visitStore } = useStores()
  const navigation = useNavigation()
  const { isLoginAsAdmin } = authStore
  const orderedBy = serviceStore.selectedWorkOrder.client?._id

  const select = useCallback(() => {
    // An admin visits nobody.
    const clientId = isLoginAsAdmin ? undefined : serviceStore.selectedWorkOrder.client?._id
    if (!clientId || mapStore.selectedClient?.client_id === clientId) return
    mapStore.resetStore()
    const goTo = () => mapStore._updateSelectedClient(clientId)
    const bring = async () => {
      await serviceStore.bringClient(clientId)
      // Another order may be open by now, or the visited client's basket over this one.
      if (serviceStore.selectedWorkOrder.client?._id === clientId && !mapStore.selectedClient) await goTo()
    }
    goTo()
      .catch(bring)
      .catch((error) => showFailure(error, 10_000))
  }, [isLoginAsAdmin, mapStore, serviceStore])
  // What lies over the order can be about another client.
  useEffect(() => {
    if (orderedBy && navigation.isFocused()) select()
  }, [orderedBy, navigation, select])
  // "Back to cart" opens the visited client's basket over the order.
  useFocusEffect(
    useCallback(() => {
      if (mapStore.selectedClient) select()
    }, [mapStore, select]),
  )

  const [before] = useState(mapStore.selectedClient)
  useEffect(
    () => () => {
      // The order's client may not be on this phone, and then nobody is selected: the client's page beneath is still open.
      if (before && !mapStore.selectedClient) mapStore.returnToClient(before)
      // Another order may be open beneath, and is about its own client. What lies over that one goes back to its own afterwards.
      if (serviceStore.selectedWorkOrder._id) return select()
      // A running visit goes on where it began, and so does what is sold during it.
      const { visitClient } = visitStore.currentVisitData
      if (visitClient && visitClient.id !== mapStore.selectedClient?.client_id)
        mapStore
          ._updateSelectedClient()
          .catch((error) => reportError("returning to the visit's client", error))
    },
    [before, mapStore, select, serviceStore, visitStore],
  )
}
