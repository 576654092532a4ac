/*
 * Answers the calls about visits to clients and the activities done in them. `visitRoutes` ties
 * each method and path to a handler, either built by `list` and `create` or written out below.
 * Visits and activities lie in separate tables and meet through `visit_id`: `recordVisit` finds an
 * earlier row by it, and `withActivities` joins on it when the timeline is read.
 */
import { accept, caller, create, list, rowOf, whole } from "../answers"
import { type Call, Reply, type Route } from "../call"
import { idOf, items, type Json, number, record, text } from "../json"
import type { Row } from "../table"

/**
 * Both bounds are inclusive: with `from` at 100, a visit at 100 passes and one at 99 does not. The
 * bound arrives as the first item of a list, which is why `frequency` wraps its own in an array.
 */
const after = (row: Row, [time]: string[]) => number(row.time) >= number(time)
const before = (row: Row, [time]: string[]) => number(row.time) <= number(time)

const timeline = list("visits", {
  where: { from: after, to: before, rep: "user", reps: "user", clients: "client" },
  newest: "time",
  shape: withActivities,
})

/**
 * The `kind` stored here is the word that `withActivities` filters by, so the two must be spelled
 * alike.
 */
const activity = (kind: string) => create("activities", () => ({ kind, comments: [] }))

export const visitRoutes: Route[] = [
  ["GET /sales/visit?last=true", openVisit],
  ["GET /sales/visit?latest=true", lastVisit],
  ["GET /sales/visit", timeline],
  ["GET /main/api/v2/visit", timeline],
  ["POST /sales/visit", recordVisit],
  ["PUT /sales/visit", recordVisit],
  ["PUT /sales/visit/:id", recordVisit],
  ["GET /sales/feedback-options", list("feedbackOptions")],

  ["POST /sales/activity-note", activity("notes")],
  ["POST /sales/activity-photo", activity("photos")],
  ["POST /sales/activity-task", activity("tasks")],
  ["POST /sales/activity-audit", activity("audits")],
  ["POST /sales/activity-availability", activity("availability")],
  ["POST /sales/activity-planogram", activity("planograms")],
  ["POST /sales/activity-item-status", activity("itemStatus")],
  ["POST /sales/activity-storecheck", activity("storeChecks")],
  ["PATCH /sales/activity-shelfshare", activity("shelfShares")],
  ["PATCH /sales/activity-checkout-display", activity("checkoutDisplays")],
  ["PATCH /sales/activity-secondary-display", activity("secondaryDisplays")],
  ["POST /main/api/v2/activity/:type/comment/:id", comment],
  ["POST /main/api/v2/feedback/options", accept],

  ["GET /sales/frequency-report", frequency],
]

const ofVisit = ({ world }: Call, visitId: unknown) =>
  world.tables.visits.filter((visit) => visit.visit_id === visitId)[0]

/**
 * A visit's start and its end are two calls about one visit. They may come in either order, since a start that got
 * lost is sent again later.
 */
function recordVisit(call: Call) {
  const { world, params, body } = call
  const visit_id = text(body.visit_id ?? params.id)
  const known = ofVisit(call, visit_id)
  // `time` is taken out of the body so that the first one recorded stays: if one call brought 100
  // and the next brings 180, the row keeps 100.
  const { time, ...values } = body
  return world.tables.visits.put({ ...values, time: known?.time ?? time, visit_id, _id: known?._id })
}

function openVisit({ world, account }: Call) {
  // A visit counts as open while `end_time` is missing or zero. Of several, the last in table
  // order is taken.
  const open = world.tables.visits.filter((visit) => visit.user === account && !visit.end_time).at(-1)
  if (!open) return new Reply(204)
  const { client, client_name, visit_id, start_time, tags } = open
  return { client, client_name, visit_id, start_time, tags }
}

function lastVisit({ world, query }: Call) {
  const times = world.tables.visits
    .filter((visit) => visit.user === query.user && visit.client === query.client)
    .map((visit) => number(visit.time))
  // `Math.max` of nothing is -Infinity, so -1 stands for a client without visits.
  return { time: times.length ? Math.max(...times) : -1 }
}

function withActivities(visit: Json, { world }: Call): Json {
  const done = world.tables.activities.filter((row) => row.visit_id === visit.visit_id)
  // An id without a row in `media` stays as it is, so the result can mix rows and plain ids.
  const files = (ids: unknown) => items(ids).map((id) => world.tables.media.find(idOf(id)) ?? id)
  const of = (kind: string) =>
    done
      .filter((row) => row.kind === kind)
      .map((row) => ({
        ...row,
        media: files(row.media),
        start_media: files(row.start_media),
        end_media: files(row.end_media),
      }))
  // The names on the left follow the order of the kinds on the right, so both lists must change
  // together.
  const [notes, photos, tasks, forms, audits] = ["notes", "photos", "tasks", "forms", "audits"].map(of)
  return { ...visit, notes, photos, tasks, forms, audits, availability: of("availability") }
}

function comment(call: Call) {
  const row = rowOf(call, "activities")
  // The id is built from the number of comments so far: the third comment on `a1` becomes `a1-2`.
  // It is unique only while comments are added and not removed.
  const comments = [...items(row.comments), { _id: `${row._id}-${items(row.comments).length}`, ...call.body }]
  return call.world.tables.activities.put({ _id: row._id, comments })
}

/** How often a client was visited, against the aim of four visits a month. */
function frequency(call: Call) {
  const { world, query } = call
  const rep = world.tables.reps.find(query.rep) ?? caller(call)
  const client = record(world.tables.clients.find(query.client))
  const visits = world.tables.visits.filter(
    (visit) => visit.user === rep._id && visit.client === client._id && after(visit, [text(query.from)]),
  )
  const [line] = world.tables.lines.slice()
  // Three visits give 75; four or more give 100.
  const share = Math.min(visits.length / 4, 1) * 100
  return whole([
    {
      _id: `${rep._id}-${client._id}`,
      visit_id: visits.at(-1)?.visit_id,
      rep_id: rep._id,
      rep: rep.name,
      client_id: client._id,
      client: client.name,
      line_id: line?._id,
      line: line?.name,
      classification: "A",
      visit_count: visits.length,
      targets: 4,
      historical_targets: 4,
      snapShot: share,
      conformity: share,
      coverage: visits.length ? 100 : 0,
      Company: "Orvanta Trading Co.",
    },
  ])
}
