/*
 * What all maintenance screens share: the statuses and priorities of work, and its filters. A screen that edits a
 * filter edits a copy.
 */

/** In the order in which filters offer them. Their texts are `workOrders.<status>`. */
export const allStatus = ["done", "open", "cancelled", "inprogress", "onhold"] as const
export type WorkOrderStatus = (typeof allStatus)[number]

/** The query for a tab of the list: 0 the orders to do, 1 the done ones. */
export const ordersOfTab = (tabIndex: number) =>
  `disabled = false AND status ${tabIndex === 0 ? "!=" : "="} "done"`

/** How each status looks, in the order in which one is chosen. An open one has no tint. */
export const statusType = {
  open: { icon: "lock-open-outline", style: { color: "#000000", backgroundColor: undefined } },
  onhold: {
    icon: "pause-circle-outline",
    style: { color: "#ff5c00", backgroundColor: "rgba(255, 92, 0, 0.1)" },
  },
  inprogress: { icon: "reload", style: { color: "#2e8eff", backgroundColor: "rgba(46, 142, 255, 0.1)" } },
  done: { icon: "checkmark", style: { color: "#47bc84", backgroundColor: "rgba(71, 188, 132, 0.1)" } },
  cancelled: { icon: "close", style: { color: "#d43232", backgroundColor: "rgba(212, 50, 50, 0.1)" } },
} as const satisfies Record<WorkOrderStatus, object>

/** The values of `priority_human`. Their texts are `workRequests.<priority>`. */
export const priorities = ["none", "low", "medium", "high"] as const
export type Priority = (typeof priorities)[number]

export const priorityColor: Readonly<Record<Priority, string>> = {
  high: "#f35353",
  low: "#38a96a",
  medium: "#ffbc00",
  none: "#2e8eff",
}

export const sortByFields = ["due_date", "priority", "updatedAt", "createdAt"] as const

/**
 * The choices for the due date of an order. The back office understands the values as they are. A filter has at most
 * one of the two keys.
 */
export const dueDates = [
  { label: "Over due", value: "now", key: "to_due_date" },
  { label: "No due Date", value: "[null,0]", key: "from_due_date" },
  { label: "Today", value: "00:00 today", key: "from_due_date" },
  { label: "Yesterday", value: "yesterday", key: "from_due_date" },
  { label: "Next 7 days", value: "next 7 days", key: "from_due_date" },
  { label: "Next 30 days", value: "next 30 days", key: "from_due_date" },
  { label: "This month", value: "this month", key: "from_due_date" },
] as const

type Lists =
  | "status"
  | "priority_human"
  | "workorder_categories"
  | "client_location"
  | "client"
  | "assets"
  | "asset_units"
/** A filter for work orders. Its keys are query parameters of the back office. */
export type WorkOrderFilter = {
  /** The first one is the user's choice; any other one orders equal rows. */
  readonly sortBy?: readonly { readonly type: "asc" | "desc"; readonly field: string }[]
  readonly from_due_date?: string
  readonly to_due_date?: string
} & { readonly [Key in Lists]?: readonly string[] }

/** No filter at all. */
export const initFilter: WorkOrderFilter = {
  sortBy: [
    { type: "desc", field: "due_date" },
    { type: "desc", field: "_id" },
  ],
}

/** For each key of a filter, the choices that are ticked. */
export type SeenKeys = { readonly [key: string]: { readonly [choice: string]: boolean } }
export const initSeenKeys: SeenKeys = {
  priority_human: {},
  due_date: {},
  from_due_date: {},
  to_due_date: {},
  sortBy: { due_date: true },
  status: {},
  workorder_categories: {},
  client_location: {},
  client: {},
  assets: {},
  asset_units: {},
}

const ticked = (choices: readonly string[]) => Object.fromEntries(choices.map((choice) => [choice, true]))
/** The choices that are ticked for a filter. */
export const seenKeysOf = ({ sortBy = [], ...lists }: WorkOrderFilter): SeenKeys => ({
  ...initSeenKeys,
  sortBy: ticked(sortBy.slice(0, 1).map(({ field }) => field)),
  ...Object.fromEntries(Object.entries(lists).map(([key, chosen]) => [key, ticked([chosen].flat())])),
})

type Row = { readonly value?: unknown; readonly navigate?: boolean }

/** Leaves out the rows without a value, and the sections without rows. */
export const filterDataSections = <Item extends Row>(
  sections: readonly { readonly title?: string; readonly data: readonly Item[] }[],
) =>
  sections
    .map(({ title, data }) => ({
      data: data.filter(({ value, navigate }) => Boolean(value) && navigate !== false),
      title,
    }))
    .filter(({ data }) => data.length > 0)
