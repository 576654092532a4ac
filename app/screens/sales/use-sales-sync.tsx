import { Loading, useLoading } from "../../components/loading"
import { useStores } from "../../models"
import { confirmed } from "../../utils"

/**
 * Fetches the newest products, prices and stock, and asks first if that would empty a basket. `syncOverlay`
 * has to be rendered on the screen.
 */
export const useSalesSync = () => {
  const { salesStore } = useStores()
  const { isLoading: isSyncing, load } = useLoading()

  const askToSync = async () => {
    const { items, return_items } = salesStore.invoice
    const isEmpty = !items.length && !return_items.length
    if (isEmpty || (await confirmed({ messageTx: "salesOrderScreen.syncEmptiesBasket" })))
      await load(() => salesStore.syncSteps())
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
