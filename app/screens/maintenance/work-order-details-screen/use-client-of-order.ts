import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useEffect, useState } from "react"
import { useNavigation } from "../../../components/navigating"
import { useStores } from "../../../models"
import { reportError } from "../../../platform/crash-reporter"
import { showFailure } from "../../../utils"

/**
 * Selects the client of the open work order, since visits and documents that begin there are for that client.
 */
export const useClientOfOrder = () => {
  const { authStore, mapStore, serviceStore, visitStore } = useStores()
  const navigation = useNavigation()
  const { isLoginAsAdmin } = authStore
  const orderedBy = serviceStore.selectedWorkOrder.client?._id

  const select = useCallback(() => {
    // An admin makes no visits.
    const clientId = isLoginAsAdmin ? undefined : serviceStore.selectedWorkOrder.client?._id
    if (!clientId || mapStore.selectedClient?.client_id === clientId) return
    mapStore.resetStore()
    const goTo = () => mapStore._updateSelectedClient(clientId)
    const bring = async () => {
      await serviceStore.bringClient(clientId)
      // Another order, or the visited client's basket, may have been opened above this one meanwhile.
      if (serviceStore.selectedWorkOrder.client?._id === clientId && !mapStore.selectedClient) await goTo()
    }
    goTo()
      .catch(bring)
      .catch((error) => showFailure(error, 10_000))
  }, [isLoginAsAdmin, mapStore, serviceStore])
  // Only while the order is on top, since a screen above it can be about another client.
  useEffect(() => {
    if (orderedBy && navigation.isFocused()) select()
  }, [orderedBy, navigation, select])
  // "Back to cart" opens the visited client's basket above the order: afterwards, select the order's client.
  useFocusEffect(
    useCallback(() => {
      if (mapStore.selectedClient) select()
    }, [mapStore, select]),
  )

  const [before] = useState(mapStore.selectedClient)
  useEffect(
    () => () => {
      // If the order's client isn't on this phone, no client is selected, but the screen below needs its own.
      if (before && !mapStore.selectedClient) mapStore.returnToClient(before)
      // Another order may be open below: select its client. Screens above that order select their own.
      if (serviceStore.selectedWorkOrder._id) return select()
      // A running visit continues, so its client is selected again for the next sales documents.
      const { visitClient } = visitStore.currentVisitData
      if (visitClient && visitClient.id !== mapStore.selectedClient?.client_id)
        mapStore
          ._updateSelectedClient()
          .catch((error) => reportError("returning to the visit's client", error))
    },
    [before, mapStore, select, serviceStore, visitStore],
  )
}
