import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useEffect, useState } from "react"
import { useStores } from "../../../models"
import { reportError } from "../../../platform/crash-reporter"
import { showFailure } from "../../../utils"

/** Whoever opens a work order works with its client: visits and documents that begin there are his. */
export const useClientOfOrder = () => {
  const { authStore, mapStore, serviceStore, visitStore } = useStores()
  // An admin visits nobody.
  const clientId = authStore.isLoginAsAdmin ? undefined : serviceStore.selectedWorkOrder.client?._id

  const select = useCallback(() => {
    if (!clientId || mapStore.selectedClient?.client_id === clientId) return
    mapStore.resetStore()
    const goTo = () => mapStore._updateSelectedClient(clientId)
    const bring = async () => {
      await serviceStore.bringClient(clientId)
      // Another order may be open by now.
      if (serviceStore.selectedWorkOrder.client?._id === clientId) await goTo()
    }
    goTo()
      .catch(bring)
      .catch((error) => showFailure(error, 10_000))
  }, [clientId, mapStore, serviceStore])
  useEffect(select, [select])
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
      // Another order may be open beneath, and is about its own client.
      if (serviceStore.selectedWorkOrder._id) return
      // A running visit goes on where it began, and so does what is sold during it.
      const { visitClient } = visitStore.currentVisitData
      if (visitClient && visitClient.id !== mapStore.selectedClient?.client_id)
        mapStore
          ._updateSelectedClient()
          .catch((error) => reportError("returning to the visit's client", error))
    },
    [before, mapStore, serviceStore, visitStore],
  )
}
