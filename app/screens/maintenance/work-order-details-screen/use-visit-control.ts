import { when } from "mobx"
import { useState } from "react"
import { useLoading } from "../../../components/loading"
import { useStores } from "../../../models"
import type { OpenWorkOrder } from "../../../models/service-store/state"
import { reportError } from "../../../platform/crash-reporter"
import type { VisitType } from "./start-end-visit"

/** Starts a visit from the open work order, or links a running one to it. */
export const useVisitControl = (onPressStatusBox: (status: string, order: OpenWorkOrder) => unknown) => {
  const { mapStore, retailExecutionStore, serviceStore, visitStore } = useStores()
  const { visitTime, workorder } = visitStore.currentVisitData
  const [isStarting, setIsStarting] = useState(false)
  const { isLoading: isLinking, load } = useLoading()

  const _handleOnStartVisit = async () => {
    if (!visitStore.canPressStart || visitStore.currentVisitData.visitTime) return
    // Kept here, since a notification can open another order before the visit has started.
    const order = serviceStore.selectedWorkOrder
    setIsStarting(true)
    visitStore.updateCanPressStart(false)
    const isRunning = () => !!visitStore.currentVisitData.visitTime
    // On a bad network, `startVisit` takes long: the order gets its status as soon as the visit runs, so that
    // this can't come after "done".
    const stopWaiting = when(isRunning, () => void onPressStatusBox("inprogress", order))
    try {
      // The order may have been opened before its client was on the phone.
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
  // On a bad network, `startVisit` goes on for long after the visit has begun.
  const isWorking = isLinking || (isStarting && !isThereVisit)
  return { isWorking, isThereVisit, visitType, _handleOnStartVisit, onPressLinkVisit }
}
