import { Alert } from "react-native"
import { UserHelper } from "../../helpers/user-helper"
import { location } from "../../platform/location"
import { testDevice } from "../../platform/location/testing"
import type { Coordinates, Fix, TrackingProfile } from "../../platform/location/types"
import { startTestOffice } from "../../services/api/testing"
import { until } from "../../utils/testing"
import { setupRootStore } from "../root-store/setup-root-store"
import { north, permit, phoneAtClient } from "../visit-store/testing"
import { driveLocation } from "./location-driver"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const alerts = jest
  .spyOn(Alert, "alert")
  .mockImplementation((_title, _text, [button] = []) => button?.onPress?.())
const configure = jest.spyOn(location, "configure")

beforeEach(() => alerts.mockClear())

let stop = () => {}
afterEach(async () => {
  stop()
  // Answers requests that are still waiting for a position.
  testDevice.give(fixAt({ latitude: 0, longitude: 0 }))
  await location.stop()
})

const fixAt = (place: Coordinates, accuracy = 5, changes: Partial<Fix> = {}): Fix => ({
  coords: { ...place, accuracy, altitude: null, heading: null, speed: null },
  timestamp: Date.now(),
  ...changes,
})

/** A phone that tracks its representative, at the door of a client. */
const tracked = async (namespace: string) => {
  const phone = await phoneAtClient(namespace)
  const { stores, door } = phone
  const user = await new UserHelper().getUser()
  stores.authStore.updateRealmUser(user)
  stores.authStore.updateAccessToken(user.access_token)
  await stores.settingsStore.loadAndSaveSettings()
  stores.mapStore.updateMyLocation({ latitude: 0, longitude: 0 })
  stop = driveLocation(stores)
  await until(() => testDevice.isWatched())
  testDevice.give(fixAt(door))
  await until(() => stores.mapStore.myLocation.latitude)
  configure.mockClear()

  const world = office.world(namespace)
  const profiles = () => configure.mock.calls.map(([profile]) => profile as TrackingProfile)
  const ends = () => world.calls("PUT /sales/visit").map(({ body }) => body)
  const moveTo = (place: Coordinates, accuracy?: number) => location.receive([fixAt(place, accuracy)])
  return { ...phone, world, profiles, ends, moveTo }
}

test("the company sees where its representative is, and in which visit", async () => {
  const { stores, world, profiles, client, door, moveTo } = await tracked("live")
  await until(() => world.calls("POST /live/*").length)
  expect(world.calls("POST /live/*")).toMatchObject([
    { headers: { authorization: stores.authStore.accessToken, "x-name-space": "live" } },
  ])

  await stores.visitStore.startVisit()
  const { visitId } = stores.visitStore.currentVisitData
  expect(profiles()).toMatchObject([
    {
      upload: {
        extras: { status: "in_visit", active_visit: true, visit_id: visitId, client_name: client.name },
      },
    },
  ])
  for (let meters = 0; meters < 60; meters += 6) await moveTo(north(door, meters))
  const [, { body: batch } = {}] = world.calls("POST /live/*")
  expect(batch).toMatchObject({ device: { framework: "react-native" }, location: { length: 10 } })
})

type Phone = Awaited<ReturnType<typeof tracked>>

test.each([
  {
    reason: "out_of_geofence",
    allows: { autoCloseVisitWhenOutOfGeofence: true },
    leave: ({ door, moveTo }: Phone) => moveTo(north(door, 1000)),
  },
  {
    reason: "location_turned_off",
    allows: { autoCloseVisitWhenOutOfGeofence: true },
    leave: ({ stores }: Phone) => stores.mapStore.sendLocationServicesStateEvent("LOCATION_OFF"),
  },
  {
    reason: "low_accuracy",
    allows: { endVisitWhenLowAccuracy: true },
    leave: ({ door, moveTo }: Phone) => moveTo(door, 100),
  },
])("a visit ends by itself, once: $reason", async ({ reason, allows, leave }) => {
  const phone = await tracked(reason)
  const { stores, ends, door, moveTo } = phone
  permit(stores, allows)
  await moveTo(door)
  await stores.visitStore.startVisit()
  const { visitId } = stores.visitStore.currentVisitData

  await Promise.all([leave(phone), leave(phone)])
  await until(() => ends().length && alerts.mock.calls.length)
  expect(ends()).toMatchObject([
    { visit_id: visitId, auto_closed_by_geofence: true, auto_closed_by_geofence_reason: reason },
  ])
  expect([stores.visitStore.currentVisitData, stores.mapStore.visitStatus]).toEqual([{}, ""])
  expect(alerts).toHaveBeenCalledTimes(1)
  // Recording goes on, even with the location switched off: in the background it couldn't start again.
  expect(testDevice.isRecording()).toBe(true)
})

test("whoever was seen at the door is still there when his phone knows him only roughly, and goes with a better position", async () => {
  const { stores, door, moveTo } = await tracked("cellar")
  const isAtDoor = () => stores.mapStore.myLocation.latitude === door.latitude
  await moveTo(north(door, 600), 1200)
  // A rough position can be further off than its stated accuracy.
  await moveTo(north(door, 2500), 1200)
  expect(isAtDoor()).toBe(true)
  await moveTo(north(door, 600), 30)
  expect(isAtDoor()).toBe(false)
})

test("a visit can be ended in the shop although the phone's last position was a false one", async () => {
  const { stores, door, moveTo } = await tracked("false-position")
  permit(stores, { autoCloseVisitWhenOutOfGeofence: true })
  await moveTo(door)
  await stores.visitStore.startVisit()
  await location.receive([fixAt(north(door, 3000), 20, { timestamp: Date.now() + 5000 })])
  expect(stores.mapStore.myLocation).toEqual(door)
  expect(await stores.visitStore.generateEndVisitData("0", false)).toMatchObject({
    end_geo_tag: { lat: door.latitude, lng: door.longitude },
  })
  // The same after a restart of the application.
  stop()
  const { mapStore } = await setupRootStore()
  stop = driveLocation(mapStore.rootStore)
  await until(() => mapStore.isLocated)
  expect(mapStore.myLocation).toEqual(door)
})

test.each([
  { seen: "a false position", falselyAt: [5], roughlyAt: [] },
  { seen: "a false position and a rough one", falselyAt: [5], roughlyAt: [7] },
  { seen: "that he has gone", falselyAt: [], roughlyAt: [], goneAt: [5, 70] },
])(
  "what a phone recorded without a window tells whether its visitor is still there: $seen",
  async (recorded) => {
    const { seen, falselyAt, roughlyAt, goneAt = [] } = recorded
    const { stores, door, moveTo } = await tracked(seen.replaceAll(" ", "-"))
    await moveTo(door)
    await stores.visitStore.startVisit()
    stop()
    const start = Date.now()
    const away = north(door, 3000)
    const at = (place: Coordinates, accuracy: number) => (seconds: number) =>
      fixAt(place, accuracy, { timestamp: start + seconds * 1000 })
    await location.receive([
      ...[...falselyAt, ...goneAt].map(at(away, 20)),
      ...roughlyAt.map(at(north(door, 600), 1200)),
    ])

    const crossings: string[] = []
    const stopListening = location.on("geofence", ({ action }) => crossings.push(action))
    const { mapStore } = await setupRootStore()
    stop = driveLocation(mapStore.rootStore)
    await until(() => mapStore.isLocated)
    expect(mapStore.myLocation).toEqual(goneAt.length ? away : door)
    await location.receive([at(away, 20)(goneAt.length ? 72 : 9)])
    stopListening()
    expect(crossings).toEqual(goneAt.length ? ["EXIT"] : [])
  },
)

test("an application that opens anew in a shop without reception knows that its visitor is there", async () => {
  const { stores, door, moveTo } = await tracked("opened-anew")
  await moveTo(door)
  await stores.visitStore.startVisit()
  stop()
  expect(stores.mapStore.isLocated).toBe(false)
  // After a restart, the first screen opens before the store has read the visit.
  const { mapStore } = await setupRootStore()
  stop = driveLocation(mapStore.rootStore)
  // A rough position arrives first.
  await moveTo(north(door, 900), 1000)
  await until(() => mapStore.myLocation.latitude === door.latitude)
  await moveTo(north(door, 2500), 1200)
  expect(mapStore.myLocation).toEqual(door)
})

test("without a limit no position is too rough for a visit", async () => {
  const { stores, ends, door, moveTo } = await tracked("no-limit")
  permit(stores, { endVisitWhenLowAccuracy: true })
  const { representativeStore, visitStore } = stores
  const { repData } = representativeStore
  const settings = { ...repData.settings, allowable_accuracy: 0 }
  representativeStore.updateRepData({ ...repData, settings })
  await visitStore.startVisit()
  await moveTo(door, 500)
  await until(() => !visitStore.isLoading)
  expect([visitStore.currentVisitData.visitId, ends()]).toEqual([expect.any(String), []])
})

test("whoever may not end a visit here is told so once, however rough the positions stay", async () => {
  const { stores, ends, door, moveTo } = await tracked("refused")
  permit(stores, { endVisitWhenLowAccuracy: true })
  await stores.visitStore.startVisit()
  for (const meters of [2000, 2001, 2002]) await moveTo(north(door, meters), 500)
  await until(() => alerts.mock.calls.length)
  await until(() => !stores.visitStore.isLoading)
  expect([alerts.mock.calls.length, ends()]).toEqual([1, []])
})

test("a made-up position counts for nothing and ends the recording, until positions can be trusted", async () => {
  const { stores, door } = await tracked("mocked")
  await location.receive([fixAt(north(door, 500), 5, { mock: true })])
  await until(() => !testDevice.isRecording())
  expect(stores.mapStore).toMatchObject({ locationServices: "MOCKED", myLocation: door })
  await stores.mapStore.sendLocationServicesStateEvent("LOCATION_ON")
  await until(() => testDevice.isRecording())
})

test("uploads go on with a new token when the old one has expired", async () => {
  const { stores, world, door, moveTo, profiles } = await tracked("token")
  const { accessToken } = stores.authStore
  world.received = []
  world.changeTokens({ expire: true })
  for (let meters = 0; meters < 60; meters += 6) await moveTo(north(door, meters))
  await until(() => profiles().length)
  const token = stores.authStore.accessToken
  expect(token).not.toBe(accessToken)
  expect(await new UserHelper().getAccessToken()).toBe(token)
  const renewals = world.calls("GET /sales/authenticate")
  expect(renewals).toMatchObject([
    { headers: { "x-name-space": "token", refresh_token: expect.any(String) } },
  ])
  expect(renewals[0]?.headers).not.toHaveProperty("authorization")
  await until(() =>
    world
      .calls("POST /live/*")
      .some(({ headers, status }) => headers.authorization === token && status < 300),
  )
})

test("a token that something else has renewed reaches the device, which goes on with it alone", async () => {
  const { profiles } = await tracked("renewed-token")
  await new UserHelper().addOrUpdateUserData({ access_token: "renewed" })
  await until(() => profiles().at(-1)?.upload?.headers.Authorization === "renewed")
})

test("a new token that is refused too isn't renewed again and again", async () => {
  const { world, door, moveTo, profiles } = await tracked("refused-token")
  world.received = []
  world.fail({ call: "POST /live/*", status: 401, times: 0 })
  for (let meters = 0; meters < 60; meters += 6) await moveTo(north(door, meters))
  await until(() => profiles().length && world.calls("POST /live/*").length >= 2)
  await moveTo(door)
  expect(world.calls("GET /sales/authenticate")).toHaveLength(1)
})

test("the way is also recorded where the first position is long in coming", async () => {
  const { stores } = await phoneAtClient("indoors")
  stop = driveLocation(stores)
  await until(() => testDevice.isRecording())
})
