import type { ProviderState } from "../../platform/location/types"
import { type LocationState, locationState } from "./location-state"

const [notAsked, denied, always, whileInUse] = [0, 2, 3, 4] as const
const phone: ProviderState = {
  enabled: true,
  gps: true,
  network: true,
  status: always,
  accuracyAuthorization: 0,
}
const off = { enabled: false, gps: false, network: false }

test.each<[string, LocationState, Partial<ProviderState>, isClockAutomatic?: boolean]>([
  ["all is well", "LOCATION_ON", {}],
  ["the service is off", "LOCATION_OFF", off],
  ["the service is off and the permission denied", "LOCATION_OFF", { ...off, status: denied }],
  ["the service is off and the clock set by hand", "LOCATION_OFF", off, false],
  ["the permission holds only while in use", "INAPPUSE", { status: whileInUse }],
  ["the permission is denied", "PERMISSION", { status: denied }],
  ["nobody was asked yet", "LOCATION_ON", { status: notAsked }],
  ["positions are approximate", "PRECISE_LOCATION", { accuracyAuthorization: 1 }],
  ["the clock is set by hand", "TIME_MANIPULATION", { status: denied, accuracyAuthorization: 1 }, false],
])("when %s: %s", (_title, expected, changes, isClockAutomatic = true) => {
  expect(locationState({ ...phone, ...changes }, "always_allow", isClockAutomatic)).toBe(expected)
})

test("while in use is enough where the company says so", () => {
  expect(locationState({ ...phone, status: whileInUse }, "while_using", true)).toBe("LOCATION_ON")
})
