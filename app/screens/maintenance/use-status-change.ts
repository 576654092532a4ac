import { useState } from "react"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { showFailure, showToast } from "../../utils"

/** Gives a work order another status, and says where that doesn't show at once. */
export const useStatusChange = () => {
  const { serviceStore } = useStores()
  /** What was pressed last and isn't confirmed yet. */
  const [latest, setLatest] = useState<{ readonly _id: string; readonly status: string }>()

  /** Answers whether the change is done, or safe in the queue. */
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
      // Another status may have been pressed meanwhile: its mark has to stay until that one is done.
      setLatest((other) => (other === own ? undefined : other))
    }
  }
  /** The status that an order is being given. */
  const comingTo = (_id?: string) => (latest?._id === _id ? latest?.status : undefined)
  return { comingTo, change }
}
