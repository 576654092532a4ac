import { useState } from "react"
import { Loading } from "../../components/loading"
import { translate } from "../../i18n"
import { useStores } from "../../models"
import { showAlert, showFailure } from "../../utils"

/** Brings the newest products, prices and stock, and asks before that empties a basket. `syncOverlay` belongs on the screen. */
export const useSalesSync = (onSynced?: () => Promise<unknown>) => {
  const { salesStore } = useStores()
  const [isSyncing, setIsSyncing] = useState(false)

  const sync = async () => {
    setIsSyncing(true)
    try {
      await salesStore.syncSteps()
      await onSynced?.()
    } catch (error) {
      showFailure(error)
    }
    setIsSyncing(false)
  }
  const askToSync = () => {
    const { items, return_items } = salesStore.invoice
    if (!items.length && !return_items.length) return void sync()
    showAlert({
      message: translate("salesOrderScreen.syncEmptiesBasket"),
      buttons: [
        { text: translate("common.yes"), onPress: () => void sync() },
        { text: translate("common.no"), style: "cancel" },
      ],
      cancelable: true,
    })
  }

  const syncOverlay = (
    <Loading
      modalVisible={isSyncing}
      translateKey="SalesScreen.salesSync"
      iconType="FontAwesome5"
      iconName="cloudversify"
      animation="pulse"
    />
  )
  return { askToSync, syncOverlay }
}
