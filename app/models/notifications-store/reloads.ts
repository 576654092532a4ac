import { ClientHelper } from "../../helpers/client-helper"
import type { RootStore } from "../root-store/root-store"

/** Fails, or answers false, when the records couldn't be fetched. */
export type Reload = (stores: RootStore) => Promise<unknown>

/**
 * Lists follow their records by themselves. A basket must be priced again, and its changes told to the representative.
 */
export const setupBasketAgain: Reload = ({ salesStore }) => salesStore.setupBasket(true)

/** Prices the basket of the selected client first, then updates the client's balance, on which the limits depend. */
export const setupBasketOfClient: Reload = async (stores) => {
  await setupBasketAgain(stores)
  if (stores.mapStore.selectedClient) await stores.salesPaymentStore.getClientBalanceCounters(true)
}

/** The selected client is a copy of the client's record, and the basket has the client's prices: refreshes both. */
export const reloadSelectedClient: Reload = async (stores) => {
  const { mapStore, salesStore } = stores
  const before = mapStore.selectedClient
  // A full pull may have deleted the selected client from the phone.
  const stored = await new ClientHelper().getRealmClientById(before?.client_id ?? "")
  if (!before || !stored.client_id || mapStore.selectedClient !== before) return
  await mapStore.updateSelectedClient(before.client_id)
  if (mapStore.selectedClient?.sv_priceList === before.sv_priceList) return
  await salesStore.getAndUpdateAllPricesListItems()
  await setupBasketOfClient(stores)
}
