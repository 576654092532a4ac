import { act, render } from "@testing-library/react-native"
import { AppState } from "react-native"
import { openTestDatabase } from "../../database/testing"
import { createEnvironment, RootStoreProvider } from "../../models"
import { createRootStore } from "../../models/root-store/root-store"
import { testDevice } from "../../platform/location/testing"
import { LocationMonitoring } from "."

const services = (enabled: boolean) => testDevice.changeProvider({ enabled, gps: enabled, network: enabled })

test("who comes back from the settings gets rid of the complaint, signed in or not", async () => {
  await openTestDatabase()
  jest.spyOn(testDevice.location, "getCurrentPosition").mockRejectedValue(new Error("Nobody needs it here"))
  const listen = jest.spyOn(AppState, "addEventListener")
  const stores = createRootStore(await createEnvironment())
  const comeBack = () =>
    act(async () => {
      for (const [event, listener] of listen.mock.calls) if (event === "change") listener("active")
    })
  services(false)
  render(
    <RootStoreProvider value={stores}>
      <LocationMonitoring />
    </RootStoreProvider>,
  )
  await act(async () => {})
  expect(stores.mapStore.locationServices).toBe("LOCATION_OFF")

  services(true)
  await comeBack()
  expect(stores.mapStore.locationServices).toBe("LOCATION_ON")

  // Without a sign-in and without a complaint, nothing is checked.
  services(false)
  await comeBack()
  expect(stores.mapStore.locationServices).toBe("LOCATION_ON")
  stores.preferencesStore.updateIsLogin(true)
  await comeBack()
  expect(stores.mapStore.locationServices).toBe("LOCATION_OFF")

  // Only representatives need the permission "always", unless their company asks for less.
  services(true)
  testDevice.changeProvider({ status: 4 })
  await comeBack()
  expect(stores.mapStore.locationServices).toBe("LOCATION_ON")
  stores.authStore.updateIsLogin(true)
  await comeBack()
  expect(stores.mapStore.locationServices).toBe("INAPPUSE")
})
