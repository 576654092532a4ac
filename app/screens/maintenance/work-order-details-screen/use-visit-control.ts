import { useState } from "react"
import { useStores } from "../../../models"
import { reportError } from "../../../platform/crash-reporter"
import type { VisitType } from "./start-end-visit"

/** Starts a visit from the open work order, and ties a running one to it. */
export const useVisitControl = (onPressStatusBox: (status: string) => unknown) => {
  const { retailExecutionStore, serviceStore, visitStore } = useStores()
  const { visitTime, workorder } = visitStore.currentVisitData
  const [isWorking, setIsWorking] = useState(false)

  const _handleOnStartVisit = async () => {
    if (!visitStore.canPressStart || visitStore.currentVisitData.visitTime) return
    setIsWorking(true)
    visitStore.updateCanPressStart(false)
    try {
      await visitStore.startVisit("none")
      // It can have been refused.
      if (!visitStore.currentVisitData.visitTime) return
      void onPressStatusBox("inprogress")
      retailExecutionStore
        .syncRetailExecution()
        .catch((error) => reportError("fetching what to check at the client", error))
    } catch {
      visitStore.updateCanPressStart(true)
    } finally {
      setIsWorking(false)
    }
  }

  const onPressLinkVisit = async (mode: "link" | "unlink") => {
    setIsWorking(true)
    await visitStore.linkVisit(mode).catch(() => {})
    setIsWorking(false)
  }

  const isThereVisit = !!visitTime
  const isLinkedHere = isThereVisit && workorder === serviceStore.selectedWorkOrder._id
  const visitType: VisitType | undefined = isThereVisit
    ? isLinkedHere
      ? "unlink"
      : workorder
        ? "confirmLink"
        : "link"
    : undefined
  return { isWorking, isThereVisit, visitType, _handleOnStartVisit, onPressLinkVisit }
}
