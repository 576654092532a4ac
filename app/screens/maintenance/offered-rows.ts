import type { TxKey } from "../../i18n"
import type { RootStore } from "../../models"
import { choiceOf, clientChoices } from "./choice-list"
import type { FilterRow } from "./record-filters"

type Lists = { readonly assets?: readonly string[] }
type Row = FilterRow<Lists>

/** The rows of a filter that offer records. */
export const offeredRows = (stores: RootStore) => {
  const { findOffers } = stores.serviceStore
  const offered = (key: Parameters<typeof findOffers>[0], label: TxKey): Row => ({
    key,
    label,
    choices: async () => (await findOffers(key)).map(choiceOf),
  })
  return {
    assets: offered("assets", "assets.assets"),
    units: {
      ...offered("asset_units", "assets.assetUnits"),
      // With chosen assets, only their units are offered.
      async choices({ assets = [] }) {
        const units = await findOffers(
          "asset_units",
          ...(assets.length > 0 ? [["asset._id IN $0", assets] as const] : []),
        )
        return units.map(choiceOf)
      },
    } satisfies Row,
    client: {
      key: "client",
      label: "filterDrawer.clients",
      choices: () => clientChoices(stores),
    } satisfies Row,
    locations: offered("client_location", "workOrders.clientLocations"),
    categories: offered("workorder_categories", "workOrders.workorderCategories"),
  }
}
