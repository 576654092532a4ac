import { Alert } from "react-native"
import { UserHelper } from "../../helpers/user-helper"
import { location } from "../../platform/location"
import { testDevice } from "../../platform/location/testing"
import type { Coordinates, Fix, TrackingProfile } from "../../platform/location/types"
import { startTestOffice } from "../../services/api/testing"
import { north, permit, phoneAtClient, until } from "../visit-store/testing"
import { driveLocation } from "./location-driver"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

jest.spyOn(Alert, "alert").mockImplementation((_title, _text, [button] = []) => button?.onPress?.())
const configure = jest.spyOn(location, "configure")

let stop = () => {}
afterEach(async () => {
  stop()
  await location.stop()
})

const fixAt = (place: Coordinates, accuracy = 5, changes: Partial<Fix> = {}): Fix => ({
  coords: { ...place, accuracy, altitude: null, heading: null, speed: null },
  timestamp: Date.now(),
  ...changes,
})

/** A phone whose representative is followed, at the door of a client. */
const tracked = async (namespace: string) => {
  const phone = await phoneAtClient(namespace)
  const { stores, door } = phone
  const user = await new UserHelper().getUser()
  stores.authStore.updateRealmUser(user)
  stores.authStore.updateAccessToken(user.access_token)
  await stores.settingsStore.loadAndSaveSettings(true)
  stores.mapStore.updateMyLocation({ latitude: 0, longitude: 0 })
  stop = driveLocation(stores)
  await until(() => testDevice.isWatched())
  for (let sample = 0; sample < 2; sample++) testDevice.give(fixAt(door))
  await until(() => stores.mapStore.myLocation.latitude)
  configure.mockClear()

  const world = office.world(namespace)
  const profiles = () => configure.mock.calls.map(([profile]) => profile as TrackingProfile)
  const ends = () => world.calls("PUT /sales/visit").map(({ body }) => body)
  const moveTo = (place: Coordinates, accuracy?: number) => location.receive([fixAt(place, accuracy)])
  const isRecording = async () => (await location.configure({} as TrackingProfile)).enabled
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
  for (let meters = 0; meters < 10; meters++) await moveTo(north(door, meters))
  const [, { body: batch } = {}] = world.calls("POST /live/*")
  expect(batch).toMatchObject({ device: { framework: "react-native" }, location: { length: 10 } })
})
