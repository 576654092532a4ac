import initSqlJs from "sql.js"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { until } from "../../utils/testing"
import { sqlJsDatabase } from "../sql/sql-js"
import type { SqlDatabase } from "../sql/types"
import { handheldDevice } from "./testing"
import type { Fix, TrackingProfile } from "./types"

let office: Awaited<ReturnType<typeof startTestOffice>>
let db: SqlDatabase
let token: string
const namespace = "tracking"
beforeAll(async () => {
  office = await startTestOffice()
  token = (await signedInPhone(namespace)).token
})
afterAll(() => office.close())
beforeEach(async () => {
  const { Database } = await initSqlJs()
  db = sqlJsDatabase(new Database())
  office.world(namespace).received = []
})
afterEach(() => jest.useRealTimers())

/** Each start of the application opens the same database. */
const startApplication = () => handheldDevice(async () => db)

const metersNorth = (meters: number, changes: Partial<Fix> & { accuracy?: number } = {}): Fix => ({
  coords: {
    latitude: 31.95 + meters / 111_195,
    longitude: 35.91,
    accuracy: changes.accuracy ?? 5,
    altitude: null,
    heading: null,
    speed: null,
  },
  timestamp: Date.now(),
  ...(changes.mock && { mock: true }),
})
const steps = (count: number, from = 0) =>
  Array.from({ length: count }, (_, index) => metersNorth(from + index))

const profile = (upload: Partial<TrackingProfile["upload"]> = {}, account = "rep"): TrackingProfile => ({
  account,
  accuracy: "high",
  distanceFilter: 0,
  interval: 2000,
  permission: "Always",
  notification: { title: "Orvanta", body: "" },
  upload: {
    url: `${office.url}/live/api/v1/bulk/live-location`,
    headers: { Authorization: token, "Content-Type": "application/json", "x-name-space": namespace },
    params: { device: { model: "test" } },
    extras: { status: "in_visit" },
    batchFrom: 10,
    batchUpTo: 40,
    ...upload,
  },
})
const uploads = () =>
  office
    .world(namespace)
    .calls("POST /live/*")
    .map(({ body }) => body as { location: unknown[] })
const sizes = () => uploads().map(({ location }) => location.length)

/** The request of a screen that needs the current position. */
const ask = { timeoutSeconds: 20, maximumAgeMs: 0, desiredAccuracyMeters: 20, samples: 1 }

test("positions wait for a batch, also over a restart, and travel with device and extras", async () => {
  const before = startApplication().location
  await before.configure(profile())
  await before.receive(steps(9))
  expect(sizes()).toEqual([])

  await startApplication().location.receive(steps(1))
  expect(uploads()).toEqual([
    {
      device: { model: "test" },
      location: expect.arrayContaining([expect.objectContaining({ extras: { status: "in_visit" } })]),
    },
  ])
  expect(sizes()).toEqual([10])
})

test("an iPhone that is unlocked on the way records from then on", async () => {
  const openDatabase = jest.fn(async () => db).mockRejectedValueOnce(new Error("locked"))
  const { location } = handheldDevice(openDatabase)
  await expect(location.receive(steps(1))).rejects.toThrow("locked")
  await location.receive([metersNorth(0), metersNorth(500)])
  expect(await location.getOdometer()).toBe(500)
})

test("what an expired token held up goes out with the next one, in requests of bearable size", async () => {
  const { location } = startApplication()
  const answers: number[] = []
  location.on("http", ({ status }) => answers.push(status))
  await location.configure(profile({ headers: { Authorization: "old", "x-name-space": namespace } }))
  await location.receive(steps(95))
  await location.receive(steps(5))
  // After a refusal, a new position doesn't cause another request at once.
  expect(answers).toEqual([401])

  const sent = new Promise((resolve) => {
    location.on("http", () => answers.length === 4 && resolve(undefined))
  })
  await location.configure(profile())
  await sent
  expect(answers).toEqual([401, 200, 200, 200])
  expect(sizes().slice(-3)).toEqual([40, 40, 20])
})

test.each([
  { title: "a page that somebody puts in place of the answer", answer: () => new Response("Please sign in") },
  {
    title: "a redirection that a phone follows",
    answer: () => Object.defineProperty(new Response("{}"), "url", { value: "https://portal.example/" }),
  },
])("positions outlive $title, and a wrong clock", async ({ answer }) => {
  const { location } = startApplication()
  await location.configure(profile())
  await location.receive(steps(9))
  const network = jest.spyOn(globalThis, "fetch").mockImplementation(async () => answer())
  await location.receive(steps(1))
  network.mockRestore()

  const clock = jest.spyOn(Date, "now").mockReturnValue(Date.now() + 25 * 60 * 60 * 1000)
  await location.receive(steps(1))
  clock.mockRestore()
  // With the wrong clock the token had expired, and the upload failed "tomorrow". With the right one, this
  // must not block uploads until then.
  await location.receive([metersNorth(500)])
  expect(sizes()).toEqual([11, 12])
})

test("positions of one account never leave with the sign-in of another", async () => {
  const { location } = startApplication()
  await location.configure(profile())
  await location.receive(steps(9))
  await location.configure(profile({}, "another"))
  await location.receive(steps(9))
  expect(sizes()).toEqual([])
})

test("without uploads nothing is stored, and the odometer counts the way, not the trembling", async () => {
  const { location } = startApplication()
  const { upload: _, ...plain } = profile()
  await location.configure(plain)
  await location.setOdometer(1000)
  await location.receive([0, 8, -6, 10, 3, 250, 240, 500].map((meters) => metersNorth(meters)))
  await location.receive([metersNorth(90_000, { mock: true })])
  expect(await startApplication().location.getOdometer()).toBe(1500)
  expect(db.all("SELECT count(*) FROM position")).toEqual([[0]])
})

test("who signs out in the middle of his day and in again ends it with the whole way, which is nobody else's", async () => {
  const { location } = startApplication()
  await location.configure(profile())
  await location.receive([metersNorth(0), metersNorth(500)])
  await location.forget()
  expect(db.all("SELECT count(*) FROM position")).toEqual([[0]])
  await location.configure(profile())
  await location.receive([metersNorth(9000), metersNorth(9300)])
  expect(await location.getOdometer()).toBe(800)
  await location.forget()
  await location.configure(profile({}, "another"))
  expect(await location.getOdometer()).toBe(0)
})

test("a device that lies still looks about rarely and roughly until it moves, also after a restart", async () => {
  const { location, accuracy } = startApplication()
  await location.configure(profile())
  await location.start()
  const told: number[] = []
  location.on("position", ({ coords }) => told.push(coords.accuracy))
  const after = (seconds: number, meters: number, accuracy = 5) => ({
    ...metersNorth(meters, { accuracy }),
    timestamp: seconds * 1000,
  })
  await location.receive([after(1, 0), after(31, 20), after(59, 3)])
  expect(accuracy()).toBe("high")
  await location.receive([after(62, 8)])
  expect(accuracy()).toBe("low")
  // A new token doesn't end the rest, and a rough position neither moves the device nor ends a visit.
  await location.configure(profile())
  await location.receive([after(4000, 90, 2000)])
  expect([accuracy(), told]).toEqual(["low", [5, 5, 5, 5]])

  const next = startApplication()
  await next.location.receive([after(4060, 300, 30), after(4070, 310, 900), after(4080, 320)])
  expect(next.accuracy()).toBe("high")
  expect(await next.location.getOdometer()).toBe(320)
})

test("who takes his phone out at a shop's door isn't at his car any more, and on his way with it in his hand neither", async () => {
  const { accuracy, give, isWatched, location, takeInHand } = startApplication()
  await location.configure(profile())
  await location.start()
  const later = (seconds: number, meters: number) => ({
    ...metersNorth(meters, { accuracy: 15 }),
    timestamp: Date.now() + seconds * 1000,
  })
  await location.receive([later(0, 0), later(70, 0)])
  expect(accuracy()).toBe("low")

  const told = new Promise((resolve) => location.on("position", ({ coords }) => resolve(coords.latitude)))
  takeInHand()
  const asked = location.getCurrentPosition(ask)
  await until(isWatched)
  // Taking the phone in hand ends the rest, even before a position comes.
  expect(accuracy()).toBe("high")
  give(later(90, 35))
  expect(await told).toBe((await asked).coords.latitude)
  await location.receive([later(95, 35), later(200, 35)])
  expect(accuracy()).toBe("high")
})

test("the geofence tells of each crossing once, and of leaving only when it is sure", async () => {
  const { location } = startApplication()
  const crossings: string[] = []
  const fence = { ...metersNorth(0).coords, radiusMeters: 200 }
  await location.receive([metersNorth(10)])
  location.on("geofence", ({ action }) => crossings.push(action))
  await location.addGeofence(fence)
  expect(crossings).toEqual(["ENTER"])
  await location.receive([
    metersNorth(190),
    metersNorth(400, { accuracy: 300 }),
    metersNorth(3000, { accuracy: 1500 }),
    metersNorth(900, { mock: true }),
  ])
  expect(crossings).toEqual(["ENTER"])

  // The representative leaves while the application is closed, and opens it later.
  await startApplication().location.receive([metersNorth(600)])
  const reopened = startApplication().location
  reopened.on("geofence", ({ action }) => crossings.push(action))
  await reopened.addGeofence(fence)
  await reopened.receive([metersNorth(600)])
  // The first position after a start may be false.
  expect(crossings).toEqual(["ENTER"])
  await reopened.receive([{ ...metersNorth(700), timestamp: Date.now() + 61_000 }])
  expect(crossings).toEqual(["ENTER", "EXIT"])

  await reopened.removeGeofence()
  await reopened.removeGeofence()
  await reopened.receive([metersNorth(0)])
  expect(crossings).toHaveLength(2)
})

/** A phone in a shop's geofence. `after` makes a position so many seconds later, so many metres away. */
const inShop = async () => {
  const { location, ...device } = startApplication()
  const crossings: string[] = []
  location.on("geofence", ({ action }) => crossings.push(action))
  const start = Date.now()
  const after = (seconds: number, meters: number) => ({
    ...metersNorth(meters),
    timestamp: start + seconds * 1000,
  })
  await location.receive([after(0, 0)])
  await location.addGeofence({ ...metersNorth(0).coords, radiusMeters: 200 })
  return { ...device, location, crossings, after }
}

test("a phone that takes itself for somewhere else for a moment has neither left nor gone a way, unless it stays there", async () => {
  const { location, crossings, after } = await inShop()
  await location.receive([after(600, 0), after(602, 900), after(604, 905), after(606, 0)])
  expect([crossings, await location.getOdometer()]).toEqual([["ENTER"], 0])
  await location.receive([after(608, 900), after(630, 905)])
  expect(crossings).toEqual(["ENTER"])
  await location.receive([after(670, 910)])
  expect(crossings).toEqual(["ENTER", "EXIT"])
})

test("a phone that lies still in a shop and takes itself for somewhere else has left only when it stays there", async () => {
  const { location, crossings, after } = await inShop()
  await location.receive([after(60, 0), after(600, 0), after(602, 5000), after(610, 0)])
  expect(crossings).toEqual(["ENTER"])
  await location.receive([after(680, 0), after(1200, 0), after(1260, 900), after(1300, 1500)])
  expect(crossings).toEqual(["ENTER"])
  await location.receive([after(1325, 1500)])
  expect(crossings).toEqual(["ENTER", "EXIT"])
})

test("a phone that is taken in hand in a shop and takes itself for somewhere else at first hasn't left", async () => {
  const { location, crossings, after, give, isWatched, takeInHand } = await inShop()
  await location.receive([after(60, 0), after(600, 0)])
  takeInHand()
  const asked = location.getCurrentPosition(ask)
  await until(isWatched)
  give(after(700, 900))
  // The same position is recorded, too.
  await Promise.all([asked, location.receive([after(700, 900)])])
  // The press that ends the visit sets the geofence again.
  await location.addGeofence({ ...metersNorth(0).coords, radiusMeters: 200 })
  await location.receive([after(703, 0)])
  expect(crossings).toEqual(["ENTER"])
  // If the phone has really left, this is reported a minute later.
  await location.receive([after(710, 900), after(740, 950), after(775, 1000)])
  expect(crossings).toEqual(["ENTER", "EXIT"])
})

test("positions that were held back on the way to a client count as way, and don't take anybody away from him", async () => {
  const { give, isWatched, location } = startApplication()
  await location.configure(profile())
  const crossings: string[] = []
  const told: string[] = []
  location.on("geofence", ({ action }) => crossings.push(action))
  location.on("position", ({ timestamp }) => told.push(timestamp))
  const ago = (minutes: number, meters: number) => ({
    ...metersNorth(meters),
    timestamp: Date.now() - minutes * 60_000,
  })
  const asked = location.getCurrentPosition(ask)
  await until(isWatched)
  give(ago(0, 5000))
  const here = await asked
  await location.addGeofence({ ...here.coords, radiusMeters: 200 })
  await location.receive([ago(20, 0), ago(10, 3000), ago(5, 4900)])
  expect([crossings, told, await location.getOdometer()]).toEqual([["ENTER"], [], 4900])
  expect(await location.getCurrentPosition({ ...ask, maximumAgeMs: 60_000 })).toMatchObject({
    coords: here.coords,
  })

  // After the clock was set back, the known position is hours in the future.
  await location.receive([ago(-180, 5000), ago(0, 9000)])
  expect([crossings, told.length]).toEqual([["ENTER", "EXIT"], 2])
})

test("the best of the samples is taken, at once when it is precise enough", async () => {
  jest.useFakeTimers()
  const { location, give, isWatched } = startApplication()
  const ask = (maximumAgeMs = 0) =>
    location.getCurrentPosition({ timeoutSeconds: 30, maximumAgeMs, desiredAccuracyMeters: 10, samples: 4 })
  const accuracyOf = async (asked: ReturnType<typeof ask>) => (await asked).coords.accuracy

  const precise = ask()
  give(metersNorth(0, { accuracy: 80 }))
  give(metersNorth(0, { accuracy: 9 }))
  expect(await accuracyOf(precise)).toBe(9)
  expect(isWatched()).toBe(false)
  expect(await accuracyOf(ask(2000))).toBe(9)

  const rough = ask()
  give(metersNorth(0, { accuracy: 30 }))
  give(metersNorth(0, { accuracy: 80 }))
  jest.advanceTimersByTime(3000)
  expect(await accuracyOf(rough)).toBe(30)

  const none = ask()
  jest.advanceTimersByTime(30_000)
  await expect(none).rejects.toThrow("No position within 30 seconds")
})
