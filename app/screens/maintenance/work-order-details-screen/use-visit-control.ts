import { when } from "mobx"
import { useState } from "react"
import { useLoading } from "../../../components/loading"
import { useStores } from "../../../models"
import type { OpenWorkOrder } from "../../../models/service-store/state"
import { reportError } from "../../../platform/crash-reporter"
import type { VisitType } from "./start-end-visit"

/** Starts a visit from the open work order, and ties a running one to it. */
export const useVisitControl = (onPressStatusBox: (status: string, order: OpenWorkOrder) => unknown) => {
  const { mapStore, retailExecutionStore, serviceStore, visitStore } = useStores()
  const { visitTime, workorder } = visitStore.currentVisitData
  const [isStarting, setIsStarting] = useState(false)
  const { isLoading: isLinking, load } = useLoading()

  const _handleOnStartVisit = async () => {
    if (!visitStore.canPressStart || visitStore.currentVisitData.visitTime) return
    // A notification can open another order before the visit runs.
    const order = serviceStore.selectedWorkOrder
    setIsStarting(true)
    visitStore.updateCanPressStart(false)
    const isRunning = () => !!visitStore.currentVisitData.visitTime
    // On a bad network the start is on its way for long, and the order can be done before it has arrived.
    const stopWaiting = when(isRunning, () => void onPressStatusBox("inprogress", order))
    try {
      // The order can be here before its client is.
      const clientId = order.client?._id
      if (!mapStore.selectedClient && clientId) await mapStore._updateSelectedClient(clientId).catch(() => {})
      await visitStore.startVisit("none")
      // The visit may have been refused, such as outside the client's geofence.
      if (!isRunning()) return
      retailExecutionStore
        .syncRetailExecution()
        .catch((error) => reportError("fetching what to check at the client", error))
    } catch {
      visitStore.updateCanPressStart(true)
    } finally {
      stopWaiting()
      setIsStarting(false)
    }
  }

  const onPressLinkVisit = (mode: "link" | "unlink") => load(() => visitStore.linkVisit(mode))

  const isThereVisit = !!visitTime
  const isLinkedHere = isThereVisit && workorder === serviceStore.selectedWorkOrder._id
  const visitType: VisitType | undefined = isThereVisit
    ? isLinkedHere
      ? "unlink"
      : workorder
        ? "confirmLink"
        : "link"
    : undefined
  // What follows a start can last as long as the network is bad. The visit runs already.
  const isWorking = isLinking || (isStarting && !isThereVisit)
  return { isWorking, isThereVisit, visitType, _handleOnStartVisit, onPressLinkVisit }
}
