import { openTestDatabase } from "../../database/testing"
import { until } from "../../utils/testing"
import { createEnvironment } from ".."
import { createRootStore } from "../root-store/root-store"
import { driveLocation } from "./location-driver"

/**
 * An iPhone keeps the recording task after the application has ended, but not always the permission: not
 * after "Allow Once", "Ask next time" or a restored backup.
 */
const mockPhone = { permission: "undetermined", tasks: new Set<string>(), asked: 0 }
const mockState = () => ({
  granted: mockPhone.permission === "granted",
  status: mockPhone.permission,
  ios: { accuracy: "full" },
})
jest.mock("expo-location", () => ({
  Accuracy: { Highest: 5, High: 4, Balanced: 3 },
  getProviderStatusAsync: async () => ({ locationServicesEnabled: true }),
  getForegroundPermissionsAsync: async () => mockState(),
  getBackgroundPermissionsAsync: async () => ({ granted: false, status: "undetermined" }),
  requestBackgroundPermissionsAsync: async () => ({ granted: false }),
  requestForegroundPermissionsAsync: async () => {
    mockPhone.asked++
    mockPhone.permission = "granted"
    return mockState()
  },
  hasStartedLocationUpdatesAsync: async (task: string) => mockPhone.tasks.has(task),
  startLocationUpdatesAsync: async (task: string) => {
    if (mockPhone.permission !== "granted") throw new Error("Not authorized to use location services")
    mockPhone.tasks.add(task)
  },
  stopLocationUpdatesAsync: async (task: string) => void mockPhone.tasks.delete(task),
  watchPositionAsync: async () => {
    if (mockPhone.permission !== "granted") throw new Error("Not authorized to use location services")
    return { remove() {} }
  },
}))
jest.mock("../../platform/sql", () => ({
  openSqlDatabase: async () =>
    jest
      .requireActual<typeof import("../../platform/sql/testing")>("../../platform/sql/testing")
      .openSqlFile(":memory:"),
}))
jest.mock("expo-task-manager", () => ({ defineTask: () => {} }))
jest.mock("../../platform/location", () => jest.requireActual("../../platform/location"))

test.each([
  ["a first start", false],
  ["a start after the permission was forgotten", true],
])("%s asks for the permission", async (_title, isTaskLeft) => {
  mockPhone.asked = 0
  mockPhone.permission = "undetermined"
  mockPhone.tasks.clear()
  if (isTaskLeft) mockPhone.tasks.add("location")
  await openTestDatabase()
  const stores = createRootStore(await createEnvironment())
  stores.preferencesStore.updateIsLogin(true)
  const stop = driveLocation(stores)
  await until(() => mockPhone.asked > 0)
  stop()
  expect(mockPhone.asked).toBe(1)
})
