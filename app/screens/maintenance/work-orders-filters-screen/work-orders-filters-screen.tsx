import { View } from "react-native"
import { Segments } from "../../../components/segments"
import { type TxKey, translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import {
  allStatus,
  dueDates,
  initFilter,
  priorities,
  sortByFields,
  type WorkOrderFilter,
} from "../../../models/service-store/work-orders"
import type { Choice } from "../choice-list"
import { offeredRows } from "../offered-rows"
import { type FilterRow, RecordFilters } from "../record-filters"

type Row = FilterRow<WorkOrderFilter>
type Sort = NonNullable<WorkOrderFilter["sortBy"]>[number]

const inWords = (field: string) => field.replace("_", " ")

const sortOf = ({ sortBy: [sort] = [] }: WorkOrderFilter): Sort => sort ?? { type: "desc", field: "due_date" }
const sorted = (filter: WorkOrderFilter, changes: Partial<Sort>): WorkOrderFilter => ({
  ...filter,
  sortBy: [{ ...sortOf(filter), ...changes }, ...(filter.sortBy?.slice(1) ?? [])],
})
const directions = (["asc", "desc"] as const).map((key) => ({ key, label: key.toUpperCase() }))

const sortRow: Row = {
  key: "sortBy",
  label: "workOrders.sortBy",
  choices: () => sortByFields.map((field) => ({ value: field, label: inWords(field) })),
  shown: (filter) => `${sortOf(filter).type}/${inWords(sortOf(filter).field)}`,
  chosen: (filter) => sortOf(filter).field,
  choose: (filter, field) => sorted(filter, { field }),
  head: (filter, change) => (
    <View style={{ paddingHorizontal: 16, paddingBottom: 8 }}>
      <Segments
        segments={directions}
        active={sortOf(filter).type}
        onPress={(type) => change(sorted(filter, { type }))}
      />
    </View>
  ),
}

const dueDateOf = ({ from_due_date, to_due_date }: WorkOrderFilter) => from_due_date ?? to_due_date
const withoutDueDate = ({ from_due_date, to_due_date, ...filter }: WorkOrderFilter): WorkOrderFilter => filter

const dueDateRow: Row = {
  key: "due_date",
  label: "workOrders.dueDate",
  choices: () => dueDates,
  shown: (filter) => dueDates.find(({ value }) => value === dueDateOf(filter))?.label,
  chosen: dueDateOf,
  choose(filter, chosen) {
    const date = dueDates.find(({ value }) => value === chosen)
    return { ...withoutDueDate(filter), ...(date && { [date.key]: date.value }) }
  },
  clear: withoutDueDate,
}

const named = (area: "workOrders" | "workRequests", values: readonly string[]): Choice[] =>
  values.map((value) => ({ value, label: translate(`${area}.${value}` as TxKey) }))

const rowsOf = (stores: RootStore): Row[] => {
  const { assets, categories, client, locations, units } = offeredRows(stores)
  return [
    sortRow,
    dueDateRow,
    { key: "status", label: "workOrders.status", choices: () => named("workOrders", allStatus) },
    { key: "priority_human", label: "workOrders.priority", choices: () => named("workRequests", priorities) },
    categories,
    client,
    locations,
    assets,
    units,
  ]
}

/** The filter and the sorting of the list of work orders. */
export const WorkOrdersFiltersScreen = () => {
  const stores = useStores()
  const { serviceStore } = stores
  return (
    <RecordFilters
      id="FILTERS_WORK_ORDERS"
      rows={rowsOf(stores)}
      applied={serviceStore.workOrdersFilters}
      none={initFilter}
      onApply={serviceStore.applyWorkOrdersFilters}
    />
  )
}
