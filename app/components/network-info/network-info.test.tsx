import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { openTestDatabase } from "../../database/testing"
import { en } from "../../i18n/en"
import { createEnvironment, RootStoreProvider } from "../../models"
import { createRootStore } from "../../models/root-store/root-store"
import * as reachability from "../../platform/reachability"
import { NetworkInfo } from "."

type Phone = { isConnected?: boolean; isEnforced?: boolean; isLogin?: boolean; waiting?: number }

/**
 * Renders `NetworkInfo` for a representative who is signed in and offline, unless the arguments say
 * otherwise.
 */
const show = async ({ isConnected = false, isEnforced = false, isLogin = true, waiting = 0 }: Phone) => {
  await openTestDatabase()
  jest.spyOn(reachability, "watchReachability").mockReturnValue(() => {})
  const environment = await createEnvironment()
  const stores = createRootStore(environment)
  const { networkInfoStore, preferencesStore, representativeStore, synchronizationStore } = stores
  preferencesStore.updateIsLogin(isLogin)
  await networkInfoStore.setIsConnected(false)
  await networkInfoStore.setIsConnected(isConnected)
  representativeStore.updateRepData({
    ...representativeStore.repData,
    force_online_connectivity: isEnforced,
  })
  const getServerTime = jest.spyOn(environment.api, "getServerTime").mockRejectedValue(new Error("No answer"))
  render(
    <RootStoreProvider value={stores}>
      <NetworkInfo />
    </RootStoreProvider>,
  )
  await act(async () => {})
  act(() => synchronizationStore.setCountOfUnsyncedRequests(waiting))
  return { getServerTime, networkInfoStore }
}

test.each<[Phone, string]>([
  [{}, "Offline Mode"],
  [{ waiting: 3 }, "Offline Mode | 3 unsynced Documents"],
  [{ isConnected: true, waiting: 3 }, "Currently uploading 3 Documents ..."],
  [{ isConnected: true }, ""],
  [{ isLogin: false, waiting: 3 }, ""],
  [{ isLogin: false, isEnforced: true }, ""],
  [{ isEnforced: true, waiting: 3 }, en.mapViewScreen.onlineOnly],
])("%j shows %j", async (phone, text) => {
  jest.useFakeTimers()
  await show(phone)
  act(() => jest.advanceTimersByTime(2000))
  jest.useRealTimers()
  expect(screen.queryAllByText(/./).map(({ props }) => props.children)).toEqual(text ? [text] : [])
})

test("who may only work online gets in again when the clocks agree, and can try as often as it takes", async () => {
  const { getServerTime, networkInfoStore } = await show({ isConnected: true, isEnforced: true })
  const tryAgain = () => act(async () => fireEvent.press(screen.getByText(en.mapViewScreen.pleaseTryAgain)))
  expect(screen.getByText(en.netInfo.poorConnection)).toBeOnTheScreen()

  getServerTime.mockResolvedValue({ time: 0 } as never)
  await tryAgain()
  expect(screen.getByText(en.mapViewScreen.timeError)).toBeOnTheScreen()

  getServerTime.mockImplementation(async () => ({ time: Date.now() }) as never)
  await tryAgain()
  expect(networkInfoStore.wasOffline).toBe(false)
})
