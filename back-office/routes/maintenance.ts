/*
 * Answers requests about assets, work orders, requests for work and their comments. Rows hold
 * references to other records; `withFiles` and `populated` look these up while an answer is made
 * and return new objects, so the found records aren't written back. Work orders and comments can
 * be narrowed to the caller's own, and work orders also to a named period of the due date. Posting
 * a work order changes the request it came from, too.
 */
import { create, list, one, update } from "../answers"
import type { Call, Route } from "../call"
import { idOf, items, type Json, number, text } from "../json"
import type { Row, Table } from "../table"

/**
 * The value in the query isn't read: the caller's account decides.
 */
const assignedToMe = (row: Row, _: string[], { account }: Call) =>
  items(row.assigned_to).map(idOf).includes(account)

/**
 * A comment names no assignee, so the order it belongs to decides. If that order isn't found, the
 * comment doesn't count as the caller's.
 */
function onMyOrder({ document_id }: Row, values: string[], call: Call) {
  const order = call.world.tables.workOrders.find(document_id)
  return order !== undefined && assignedToMe(order, values, call)
}

/**
 * `Date` carries a day past the month's end over: on 30 April, `midnight(1)` asks for 31 April and
 * gets 1 May. Counting calendar days instead of 24 hours keeps the result at midnight when the
 * clocks change.
 */
const midnight = (days = 0) => {
  const today = new Date()
  return new Date(today.getFullYear(), today.getMonth(), today.getDate() + days).getTime()
}
const month = (offset: number) => {
  const today = new Date()
  return new Date(today.getFullYear(), today.getMonth() + offset, 1).getTime()
}
/** The periods that a phone can name in its query: the first and the last due date of each. */
const periods: Readonly<Record<string, () => readonly [from: number, to: number]>> = {
  // Starts at 1 and not at 0, so that a due date of 0 doesn't count as overdue.
  now: () => [1, Date.now()],
  "00:00 today": () => [midnight(), midnight(1)],
  yesterday: () => [midnight(-1), midnight()],
  "next 7 days": () => [midnight(), midnight(8)],
  "next 30 days": () => [midnight(), midnight(31)],
  "this month": () => [month(0), month(1)],
}
/**
 * The end is exclusive. That is why `next 7 days` ends at `midnight(8)`: today and the seven days
 * after it are inside, the midnight that follows isn't.
 */
const isDue = (row: Row, [period = ""]: string[]) => {
  const due = number(row.due_date)
  // An unknown period becomes 0 to 1, which no real due date meets.
  const [from, to] = periods[period]?.() ?? [0, 1]
  return due >= from && due < to
}

export const maintenanceRoutes: Route[] = [
  ["GET /sales/asset", list("assets", { shape: withFiles })],
  ["POST /sales/asset", create("assets", ({ body }) => ({ location: body.client_location ?? null }))],
  ["GET /sales/asset-type", list("assetTypes")],
  ["GET /sales/asset-unit", list("assetUnits", { shape: withFiles })],
  ["POST /sales/asset-unit", create("assetUnits")],
  ["GET /sales/client-location", list("locations")],
  ["GET /sales/client-contact", list("contacts")],
  ["GET /sales/workorder-category", list("workOrderCategories")],

  [
    "GET /sales/workorder",
    list("workOrders", {
      where: { assignedToMe, from_due_date: isDue, to_due_date: isDue },
      shape: populated,
    }),
  ],
  ["GET /sales/workorder/:id", one("workOrders", populated)],
  ["POST /sales/workorder", postWorkOrder],
  ["PUT /sales/workorder/:id", update("workOrders")],
  ["GET /sales/workorder-request", list("workRequests", { shape: populated })],
  ["GET /sales/workorder-request/:id", one("workRequests", populated)],
  ["POST /sales/workorder-request", create("workRequests", () => ({ status: "pending" }))],
  ["PUT /sales/workorder-request/:id", update("workRequests")],

  ["GET /sales/comments-thread", list("comments", { where: { assignedToMe: onMyOrder }, shape: populated })],
  ["POST /sales/comments-thread", create("comments")],
]

/**
 * A reference without a row is dropped, so the result can be shorter than the list of references.
 */
const named = (table: Table, references: unknown) =>
  items(references).flatMap((reference) => table.find(idOf(reference)) ?? [])

function withFiles(row: Json, { world }: Call): Json {
  const { media } = world.tables
  return {
    ...row,
    media: named(media, row.media),
    cover_photo: media.find(idOf(row.cover_photo)) ?? row.cover_photo,
  }
}

/** Adds the records that a work order or request refers to, beside their ids. */
function populated(row: Json, { world }: Call): Json {
  const { assets, assetUnits, clients, forms, media, reps, workOrderCategories } = world.tables
  const ids = (references: unknown) => items(references).map(idOf)
  // The row is spread first, so that the plain ids replace its own fields.
  return {
    ...row,
    assigned_to: ids(row.assigned_to),
    assets: ids(row.assets),
    asset_units: ids(row.asset_units),
    workorder_categories: ids(row.workorder_categories),
    assigned_to_populated: named(reps, row.assigned_to).map(({ _id, name }) => ({ _id, name })),
    assets_populated: named(assets, row.assets),
    asset_units_populated: named(assetUnits, row.asset_units),
    workorder_categories_populated: named(workOrderCategories, row.workorder_categories),
    forms_populated: named(forms, row.forms).map(({ _id, name }) => ({ _id, name })),
    client_populated: clients.find(idOf(row.client)),
    media_populated: named(media, row.media),
    cover_photo_populated: media.find(idOf(row.cover_photo)),
  }
}

/** An admin approves a request by making a work order of it. */
function postWorkOrder(call: Call) {
  const { workRequests } = call.world.tables
  // The order must be stored before the request is changed, because the request keeps the new
  // order's `_id`.
  const order = create("workOrders", () => ({ status: "open" }))(call) as Row
  const request = workRequests.find(text(call.body.workorder_request))
  if (request) workRequests.put({ _id: request._id, status: "approved", workorder: order._id })
  return order
}
