import { useState } from "react"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { showFailure, showToast } from "../../utils"

/** Changes the status of a work order. A message tells if the change still waits to be sent. */
export const useStatusChange = () => {
  const { serviceStore } = useStores()
  /** The status that was pressed last and isn't confirmed yet. */
  const [latest, setLatest] = useState<{ readonly _id: string; readonly status: string }>()

  /** Returns whether the change was accepted, or is safe in the queue. */
  const change = async (_id: string, status: string) => {
    const own = { _id, status }
    setLatest(own)
    try {
      const { state } = await serviceStore.updateWorkOrderStatus(_id, status)
      if (state !== "accepted") showToast(translate("workOrders.statusSaved"), null, 3000, "info")
      return true
    } catch (error) {
      showFailure(error, 3000)
      return false
    } finally {
      // Another status may have been pressed meanwhile, which isn't confirmed yet.
      setLatest((other) => (other === own ? undefined : other))
    }
  }
  /** The status to which a work order is being changed. */
  const comingTo = (_id?: string) => (latest?._id === _id ? latest?.status : undefined)
  return { comingTo, change }
}
