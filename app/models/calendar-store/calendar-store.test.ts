import dayjs from "dayjs"
import { startTestOffice } from "../../services/api/testing"
import { until } from "../../utils/testing"
import { phoneAtClient } from "../visit-store/testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice({ clients: 120 })
})
afterAll(() => office.close())

const inDays = (days: number) => dayjs().add(days, "day").format("YYYY-MM-DD")

const calendar = async (namespace: string) => {
  const { stores } = await phoneAtClient(namespace)
  const { calendarStore } = stores
  const world = office.world(namespace)
  /** The clients of the shown day, with and without a route. */
  const planned = () => {
    const { unRouted = [], ...routes } = calendarStore.plansList
    const groups = Object.values(routes).map((route) => (route && "clients" in route ? route.clients : []))
    return [...unRouted, ...groups.flat()]
  }
  const downloads = () => world.calls("GET /sales/plan/*").length
  return { stores, calendarStore, world, planned, downloads }
}

test("whoever looks through the days waits for the plan once, and adds clients to the day that he sees", async () => {
  const { calendarStore, world, planned, downloads } = await calendar("days")
  const load = (days: number) => calendarStore.getNewJourneyToCalendar(inDays(days))
  await Promise.all([load(0), load(1)])
  const tomorrow = planned()
  await load(2)
  expect(planned()).toHaveLength(tomorrow.length)
  expect(planned()).not.toEqual(tomorrow)
  await load(400)
  expect(calendarStore.plansList).toEqual({})
  expect(downloads()).toBe(1)

  // Without network, the other days of the fetched plan can still be shown.
  calendarStore.updateSelectedCalendarDay(inDays(1))
  expect(planned()).toEqual(tomorrow)
  await calendarStore.searchClients("")
  const free = calendarStore.allClients.filter(
    ({ client_id }) => !tomorrow.some(({ _id }) => _id === client_id),
  )
  const [first, second] = free
  // A client picked for one day isn't put on another.
  calendarStore.toggleClient(free[2]?.client_id ?? "")
  for (const day of [2, 1]) calendarStore.updateSelectedCalendarDay(inDays(day))
  for (const client of [second, first, second, second]) calendarStore.toggleClient(client?.client_id ?? "")
  world.fail({ call: "POST /sales/calendar", lose: "answer" })
  await expect(calendarStore.submitCalendarSelectedClients()).rejects.toThrow()
  await calendarStore.submitCalendarSelectedClients()
  await load(1)
  expect(planned().map(({ _id }) => _id)).toEqual(
    expect.arrayContaining([first?.client_id, second?.client_id]),
  )
  expect(world.calls("POST /sales/calendar")).toMatchObject([
    {
      body: {
        startsAt: inDays(1),
        endsAt: inDays(2),
        clients: [{ client: first?.client_id }, { client: second?.client_id }],
      },
      times: 2,
    },
  ])
  expect(calendarStore.selectedClients).toEqual([])

  await calendarStore.submitCalendarSelectedClients()
  expect(world.calls("POST /sales/calendar")).toHaveLength(1)
})

test("a plan that can't be had is no plan, and is asked for again", async () => {
  const { calendarStore, world, planned } = await calendar("failure")
  world.fail({ call: "GET /sales/plan/*", status: 403, message: "Not yours" })
  await expect(calendarStore.getNewJourneyToCalendar(inDays(0))).rejects.toThrow("Not yours")
  expect([calendarStore.status, calendarStore.plansList]).toEqual(["error", {}])
  await calendarStore.getNewJourneyToCalendar(inDays(0))
  expect(planned().length).toBeGreaterThan(0)
})

test("who is put on today's calendar is on today's round at once", async () => {
  const { stores, calendarStore } = await calendar("today")
  const { mapStore, plansStore } = stores
  const round = () =>
    plansStore.todayPlans.flatMap(({ trips }) => trips.map(({ client }) => client.client_id))
  const { plan } = await mapStore.startWorkingDay()
  await plansStore.setupTodayPlans(plan)
  await plansStore.getTodayPlans()
  calendarStore.updateSelectedCalendarDay(inDays(0))
  await calendarStore.searchClients("")
  const added = calendarStore.allClients.find(({ client_id }) => !round().includes(client_id))!
  calendarStore.toggleClient(added.client_id)
  await calendarStore.submitCalendarSelectedClients()
  await until(() => round().includes(added.client_id))
})

test.each([
  { title: "some clients are taken off an entry", left: 1 },
  { title: "an entry without clients is switched off", left: 0 },
])("$title", async ({ title, left }) => {
  const { calendarStore, world, planned } = await calendar(title)
  await calendarStore.getNewJourneyToCalendar(inDays(0))
  const { calendarId } = planned()[0]!
  await calendarStore.getCalendarById(calendarId)
  const clients = calendarStore.clientCalendar.data?.clients ?? []
  const gone = clients.slice(left).map(({ client }) => client._id)
  await calendarStore.updateCalendarRoute(gone)
  await calendarStore.getNewJourneyToCalendar(inDays(0))
  expect(planned().filter((client) => client.calendarId === calendarId)).toHaveLength(left)
  expect(world.tables.calendar.find(calendarId)).toMatchObject({
    disabled: left === 0,
    clients: left ? [{ client: clients[0]?.client._id }] : clients,
  })
})

test("the picker finds page after page, each once, and keeps who is picked", async () => {
  const { calendarStore } = await calendar("pages")
  await calendarStore.searchClients("")
  const [picked] = calendarStore.allClients
  calendarStore.toggleClient(picked?.client_id ?? "")
  expect(calendarStore.totalPages).toBe(3)

  // The list reports its end several times.
  const next = () => calendarStore.searchClients("", calendarStore.nextPage)
  await Promise.all([next(), next()])
  await calendarStore.searchClients("", 2)
  expect(calendarStore.allClients).toHaveLength(100)

  await Promise.all([calendarStore.searchClients("nobody"), calendarStore.searchClients(picked?.name ?? "")])
  expect(calendarStore.allClients.filter(({ isSelected }) => isSelected)).toMatchObject([
    { name: picked?.name },
  ])
  calendarStore.toggleClient(picked?.client_id ?? "")
  expect(calendarStore.selectedClients).toEqual([])
})
