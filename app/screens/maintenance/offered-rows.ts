import type { TxKey } from "../../i18n"
import type { RootStore } from "../../models"
import { choicesOf, clientChoices } from "./choice-list"
import type { FilterRow } from "./record-filters"

type Lists = { readonly assets?: readonly string[] }
type Row = FilterRow<Lists>

/** The rows of a filter whose choices are records. */
export const offeredRows = (stores: RootStore) => {
  const { findOffers } = stores.serviceStore
  const offered = (key: Parameters<typeof findOffers>[0], label: TxKey): Row => ({
    key,
    label,
    choices: async () => choicesOf(await findOffers(key)),
  })
  return {
    assets: offered("assets", "assets.assets"),
    units: {
      ...offered("asset_units", "assets.assetUnits"),
      // Of the chosen assets only.
      choices: async ({ assets = [] }) =>
        choicesOf(
          await findOffers(
            "asset_units",
            ...(assets.length > 0 ? [["asset._id IN $0", assets] as const] : []),
          ),
        ),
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
