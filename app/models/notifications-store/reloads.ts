import { ClientHelper } from "../../helpers/client-helper"
import type { RootStore } from "../root-store/root-store"

/** Fails, or answers false, where the store fetches the records itself and they didn't come. */
export type Reload = (stores: RootStore) => Promise<unknown>

/** Lists follow their records by themselves. A basket is a document: it is priced anew, and the person is told. */
export const setupBasketAgain: Reload = ({ salesStore }) => salesStore.setupBasket(true)

/** The prices and limits in the basket are those of the selected client. Its prices don't wait for what he owes. */
export const setupBasketOfClient: Reload = async (stores) => {
  await setupBasketAgain(stores)
  if (stores.mapStore.selectedClient) await stores.salesPaymentStore.getClientBalanceCounters(true)
}

/** The selected client is a copy of his record, and the basket has his prices. */
export const reloadSelectedClient: Reload = async (stores) => {
  const { mapStore, salesStore } = stores
  const before = mapStore.selectedClient
  // A full pull may have taken him from the phone while he was selected.
  const stored = await new ClientHelper().getRealmClientById(before?.client_id ?? "")
  if (!before || !stored.client_id || mapStore.selectedClient !== before) return
  await mapStore.updateSelectedClient(before.client_id)
  if (mapStore.selectedClient?.sv_priceList === before.sv_priceList) return
  await salesStore.getAndUpdateAllPricesListItems()
  await setupBasketOfClient(stores)
}
