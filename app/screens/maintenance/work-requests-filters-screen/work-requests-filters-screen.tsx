import { useStores } from "../../../models"
import { offeredRows } from "../offered-rows"
import { RecordFilters } from "../record-filters"

/** The ids of the chosen records, by the kind of record. */
type Filter = { readonly [key: string]: readonly string[] }

/** A request matches if it refers to one of the chosen records of each kind. */
const conditions: Readonly<Record<string, string>> = {
  assets: "ANY assets._id IN $0",
  asset_units: "ANY asset_units._id IN $0",
  client: "client._id IN $0",
  workorder_categories: "ANY workorder_categories._id IN $0",
}

export const conditionsOf = (filter: Filter) =>
  Object.entries(conditions).flatMap(([key, condition]) =>
    filter[key]?.length ? [[condition, filter[key]] as const] : [],
  )

const marksOf = (filter: Filter) =>
  Object.fromEntries(
    Object.keys(conditions).map((key) => [
      key,
      Object.fromEntries((filter[key] ?? []).map((id) => [id, true])),
    ]),
  )

/** The filter of the work requests. It only filters those on this phone; nothing is fetched. */
export const WorkRequestsFiltersScreen = () => {
  const stores = useStores()
  const { serviceStore } = stores
  const { assets, client, units, categories } = offeredRows(stores)
  return (
    <RecordFilters<Filter>
      id="FILTERS_WORK_REQUESTS"
      rows={[assets, units, client, categories]}
      applied={serviceStore.workRequestsFilters}
      none={{}}
      canApply={(filter) => conditionsOf(filter).length > 0}
      onApply={async (filter) => {
        serviceStore.updateWorkRequestsFilters(filter)
        serviceStore.updateWorkRequestsSeenKeys(marksOf(filter))
        serviceStore.updateWorkRequestStringFilters(conditionsOf(filter))
      }}
    />
  )
}
