import { useState } from "react"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { showFailure, showToast } from "../../utils"

/** Gives a work order another status, and says where that doesn't show at once. */
export const useStatusChange = () => {
  const { serviceStore } = useStores()
  /** The status that was pressed and isn't confirmed yet. */
  const [coming, setComing] = useState<string>()

  /** Answers whether the change is done, or safe in the queue. */
  const change = async (_id: string, status: string) => {
    setComing(status)
    try {
      const { state } = await serviceStore.updateWorkOrderStatus(_id, status)
      if (state !== "accepted") showToast(translate("workOrders.statusSaved"), null, 3000, "info")
      return true
    } catch (error) {
      showFailure(error, 3000)
      return false
    } finally {
      // Another status may have been pressed meanwhile: its mark has to stay until that one is done.
      setComing((latest) => (latest === status ? undefined : latest))
    }
  }
  return { coming, change }
}
