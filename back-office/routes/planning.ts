/*
 * Keeps a representative's working day, calendar, visit plan and reminders. Calendar entries hold
 * weekdays and a span of dates; `covers` tells whether an entry applies at a given time, and both
 * `plan` and `groupedPlan` rely on it. A day's record is answered with a freshly made `frame` laid
 * over the stored one, so visits that have ended since then show as completed. Starting and ending
 * a day write to the same record, which `today` finds.
 */
import { accept, create, list, rowOf, update, whole } from "../answers"
import type { Call, Route } from "../call"
import { idOf, items, type Json, number, record, records, text } from "../json"
import { dayOf, moment } from "../seed/random"
import { objectId, type Row } from "../table"

export const planningRoutes: Route[] = [
  ["POST /sales/day", (call) => stampDay(call, true)],
  ["PUT /sales/day", (call) => stampDay(call, false)],
  ["GET /sales/day", (call) => whole(today(call) ? [{ ...today(call), ...frame(call) }] : [])],
  ["POST /sales/events-log", event],
  ["POST /live/api/v1/bulk/live-location", accept],

  ["GET /sales/plan/:id", plan],
  [
    "POST /sales/calendar",
    create("calendar", ({ world, account }) => ({
      plan: record(world.tables.reps.find(account)).assigned_plan,
      editor: { _id: account },
      routes: [],
    })),
  ],
  ["GET /sales/calendar/:id", (call) => withClients(call, rowOf(call, "calendar"))],
  ["PUT /sales/calendar/:id", update("calendar")],
  ["GET /sales/route/:id", ({ params }) => ({ _id: params.id, name: "Route", force_sequence: false })],

  [
    "GET /sales/reminders",
    list("reminders", { where: { from: endsAfter, to: startsBefore }, shape: withPhoto }),
  ],
  ["POST /sales/reminders", create("reminders", () => ({ disabled: false }))],
  // Every change comes under the reminder's own sync id, so a known one doesn't mean a repetition.
  ["PUT /sales/reminders/:id", update("reminders", keptPhoto), { repeatable: true }],
]

/** Stores an event. Two of them say whether the representative shares the live location. */
function event(call: Call) {
  const { world, account, body } = call
  const word = text(body.type)
  // Only these two types touch the representative's record; the event itself is stored in either
  // case.
  if (word === "PERMISSION_ON" || word === "PERMISSION_OFF")
    world.tables.reps.put({ _id: account, live_location: word === "PERMISSION_ON" })
  return create("events")(call)
}

/**
 * Takes milliseconds as well as a written date: `Number` makes NaN of the latter, and `Date.parse`
 * steps in.
 */
const time = (value: unknown) => Number(value) || Date.parse(text(value))
/**
 * Together with `startsBefore` this finds reminders that overlap the days asked for, not just
 * those inside them. One from Monday to Wednesday is found when only Tuesday is asked for.
 */
function endsAfter(row: Row, [day]: string[]) {
  return number(row.to) >= new Date(time(day)).setHours(0, 0, 0, 0)
}
function startsBefore(row: Row, [day]: string[]) {
  return number(row.from) <= new Date(time(day)).setHours(23, 59, 59, 999)
}
/** Without a `cover_photo` the photo stays; an empty list removes it. */
function keptPhoto(call: Call) {
  return { cover_photo: call.body.cover_photo ?? rowOf(call, "reminders").cover_photo }
}
function withPhoto(reminder: Json, { world }: Call) {
  // The photo can be the first of a list or a single reference.
  const [photo] = items(reminder.cover_photo ?? [])
  return { ...reminder, cover_photo: world.tables.media.find(idOf(photo ?? reminder.cover_photo)) }
}

/** The caller's working day, once it was started. */
const today = ({ world, account }: Call) =>
  world.tables.days.filter((day) => day.rep === account && day.day === dayOf(Date.now()))[0]

/** Starts the day, or ends it. A day that was ended can be started again. */
function stampDay(call: Call, isStart: boolean) {
  // The known row's id goes into `put`, so that a restart continues the same record instead of
  // adding a second one for the day.
  const known = today(call)
  // Adds a time to the list and keeps the earlier ones. Start, end and start again leave two start
  // times and one end time.
  const times = (field: string, isNow: boolean) => [...items(known?.[field]), ...(isNow ? [Date.now()] : [])]
  return call.world.tables.days.put({
    _id: known?._id,
    rep: call.account,
    day: dayOf(Date.now()),
    startTime_unix: times("startTime_unix", isStart),
    endTime_unix: times("endTime_unix", !isStart),
    open: isStart,
    odometer: number(call.body.odometer ?? known?.odometer),
    ...frame(call),
  })
}

/** The working day may last until two in the morning, so that a late visit isn't cut off at midnight. */
function frame(call: Call) {
  // The zone is that of the running process, not one sent by the phone.
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  return {
    timeZone,
    timeFrame: { startOfDay: moment(0), endOfDay: moment(1, 2), timeZone },
    groupedPlan: groupedPlan(call),
  }
}

/**
 * The order must match `getDay()`, which counts from Sunday as 0.
 */
const week = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"]
/**
 * The first day counts, the last doesn't: an entry from the 1st to the 8th applies on the 7th for
 * the last time. Days are compared as text, so both sides need the same format, with the year
 * first.
 */
const covers = (entry: Row, time: number) => {
  const day = dayOf(time)
  const isOnWeekday = items(record(entry.details).days).includes(week[new Date(time).getDay()])
  return !entry.disabled && isOnWeekday && text(entry.startsAt) <= day && day < text(entry.endsAt)
}

function groupedPlan({ world, account }: Call) {
  const { assigned_plan } = record(world.tables.reps.find(account))
  // A client is done when this representative has ended a visit there since the start of today; a
  // visit by somebody else doesn't count.
  const isDone = (client: string) =>
    world.tables.visits.filter(
      (visit) => visit.user === account && visit.client === client && number(visit.end_time) >= moment(0),
    ).length > 0
  const groups: Record<string, unknown> = { unRouted: [] }
  for (const entry of world.tables.calendar.filter(
    (row) => row.plan === assigned_plan && covers(row, Date.now()),
  )) {
    // Only the first route of an entry decides its group.
    const [route] = records(entry.routes)
    const trips = records(entry.clients).map(({ client }, place) => ({
      plan: {
        _id: objectId(`trips ${entry._id}`, place),
        client: idOf(client),
        from: text(entry.from),
        to: text(entry.to),
        route: route?._id ?? null,
        isCompleted: isDone(idOf(client)),
      },
    }))
    // Entries without a route share one group, so their trips are added to those already there.
    if (route) groups[text(route._id)] = { routeName: route.name, trips }
    else groups.unRouted = [...items(groups.unRouted), ...trips]
  }
  return groups
}

const withClients = ({ world }: Call, entry: Row) => ({
  ...entry,
  routes: items(entry.routes),
  clients: records(entry.clients).map(({ client }) => {
    const { _id, name, client_code } = record(world.tables.clients.find(idOf(client)))
    return { client: { _id, name, client_code } }
  }),
})

/** The clients to be visited on each day: last week and the next thirty days. */
function plan(call: Call) {
  // Clients are looked up once here and not again for each of the 37 days.
  const entries = call.world.tables.calendar
    .filter((entry) => entry.plan === call.params.id)
    .map((entry) => withClients(call, entry))
  // Index 0 is seven days ago, 7 is today and 36 is 29 days ahead. Noon keeps the time well away
  // from the change of day.
  const build = Array.from({ length: 37 }, (_, index) => moment(index - 7, 12)).map((time) => ({
    day: dayOf(time),
    list: entries
      .filter((entry) => covers(entry, time))
      .flatMap(({ _id, clients, routes }) =>
        clients.map(({ client }) => ({ client, calendar: { _id }, route: routes[0] ?? null })),
      ),
  }))
  return { _id: call.params.id, build }
}
