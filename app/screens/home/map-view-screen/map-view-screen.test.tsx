/*
 * Renders the home screen with newly created stores and a signed-in phone, against an office
 * started for the tests, and checks what a representative sees and hears. `show` opens the screen
 * for a namespace that no other test uses, `moveTo` feeds it a position, `press` touches a button
 * and `answer` presses a button of the last alert. The office and the alert spy are shared by the
 * whole run, so a test that counts alerts clears the spy first. Several tests hold back an answer
 * of the office to see what the screen does in between.
 */
import { NavigationContainer } from "@react-navigation/native"
import { createNativeStackNavigator } from "@react-navigation/native-stack"
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Profiler } from "react"
import { Alert, type AlertButton } from "react-native"
import Toast from "react-native-toast-message"
import { OtherHelper } from "../../../helpers/other-helper"
import { StartEndDayTimeHelper } from "../../../helpers/start-end-day-time-helper"
import { en } from "../../../i18n/en"
import { Environment, RootStoreProvider } from "../../../models"
import { createRootStore } from "../../../models/root-store/root-store"
import { testDevice } from "../../../platform/location/testing"
import { navigationRef } from "../../../platform/navigate"
import { signedInPhone, startTestOffice } from "../../../services/api/testing"
import { MapViewScreen } from "./"
import type { HomeMap } from "./use-home-map"

// The map needs a phone. This stand-in behaves like a map that hasn't opened yet.
jest.mock("./home-map-view", () => ({
  // The handle is set while rendering, so it is there before any effect of the screen runs. Its
  // methods reject instead of doing nothing, so that code which reaches for the map too early has
  // a failure to cope with.
  HomeMapView({ home }: { home: HomeMap }) {
    const refuse = () => Promise.reject(new Error("The map isn't open yet"))
    home.map.current = { getCenter: refuse, moveTo: refuse, fitBounds: refuse }
    return null
  },
}))

const texts = en.mapViewScreen
let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/**
 * The empty implementation opens no dialog, but the spy still records the buttons, from which
 * `answer` takes its choice.
 */
const alert = jest.spyOn(Alert, "alert").mockImplementation(() => {})
/**
 * Looks up the button by its label in the third argument of the last alert and runs its `onPress`
 * inside `act`, so that the resulting updates are done before the test goes on. Without such a
 * button nothing happens, so the label must be exactly the translated text.
 */
const answer = (text: string) => {
  const buttons: AlertButton[] = alert.mock.lastCall?.[2] ?? []
  return act(async () => buttons.find((button) => button.text === text)?.onPress?.())
}
const press = (name: string) => fireEvent.press(screen.getByRole("button", { name }))

const Stack = createNativeStackNavigator()
/**
 * Called each time something inside the screen's `Profiler` is drawn, which makes a needless
 * redraw countable.
 */
const drawn = jest.fn()

/** Opens the home screen on a phone where the introduction has been completed. */
const show = async (namespace: string, day: object = {}) => {
  // The same namespace later gives access to this phone's requests through `office.world`.
  const { api } = await signedInPhone(namespace)
  // The introduction and the day are stored before the stores are created and the screen is
  // rendered, so that the first look already finds them.
  await OtherHelper.setSetupStatus(true)
  await StartEndDayTimeHelper.updateStartEndOfDayTimeWroking(day)
  const stores = createRootStore(new Environment(api))
  render(
    <RootStoreProvider value={stores}>
      <NavigationContainer ref={navigationRef}>
        <Stack.Navigator screenOptions={{ headerShown: false }}>
          <Stack.Screen name="home">
            {() => (
              <Profiler id="home" onRender={drawn}>
                <MapViewScreen />
              </Profiler>
            )}
          </Stack.Screen>
        </Stack.Navigator>
      </NavigationContainer>
    </RootStoreProvider>,
  )
  // An empty `act` lets the work started by mounting settle, so that a test doesn't look at a
  // half-loaded screen.
  await act(async () => {})
  return stores
}

/**
 * A day that began just now and lasts one hour, which is 3,600,000 ms.
 */
const runningDay = () => ({ open: true, startTime: Date.now(), endTime: Date.now() + 3_600_000 })
/**
 * Only the latitude and the accuracy vary; the longitude stays at 35.9, so steps of 0.001 move the
 * phone along a line.
 */
const moveTo = (latitude: number, accuracy = 5) => {
  const coords = { latitude, longitude: 35.9, accuracy, altitude: null, heading: null, speed: null }
  const fix = { coords, timestamp: Date.now() }
  testDevice.give(fix)
  return act(() => testDevice.location.receive([fix]))
}
const options = () => navigationRef.getCurrentOptions()

test("positions come every two seconds, and redraw nothing that doesn't show them", async () => {
  await show("positions", runningDay())
  expect(screen.getByText(texts.findingPosition)).toBeOnTheScreen()
  await moveTo(31.9)
  expect(screen.getByText(texts.searchClients)).toBeOnTheScreen()
  // The first position rightly replaces the waiting text by the search row. Those draws are
  // forgotten here, so that only the following ones count.
  drawn.mockClear()
  // Gives 31.901, 31.902 and 31.903 with accuracies of 1, 2 and 3, so both values change each
  // time. One mounted component that reads either while rendering would call `drawn`.
  for (const step of [1, 2, 3]) await moveTo(31.9 + step / 1000, step)
  expect(drawn).not.toHaveBeenCalled()
})

test("who starts the application anew in a cellar gets back to his visit, though there is no position", async () => {
  const { visitStore } = await show("cellar", runningDay())
  const visitClient = { id: "c1", name: "Corner Shop", tags: [] }
  // No `moveTo` comes before this, so the visit has to appear while the screen still waits for a
  // position.
  act(() => visitStore.updateCurrentVisitData({ visitId: "v1", visitClient }))
  expect(screen.getByText(texts.findingPosition)).toBeOnTheScreen()
  expect(screen.getByRole("button", { name: /Corner Shop/ })).toBeOnTheScreen()
})

test("a day that began or ended for a window which was closed meanwhile has done so in the next one, too", async () => {
  const { mapStore } = await show("closed-window")
  // The store is called directly, without a press on the screen, as if the question had been asked
  // by a window that is gone.
  await act(mapStore.startWorkingDay)
  await screen.findByText(texts.workday)
  // A start time of 0 stands for no running day, which is also what the menu button checks.
  await act(() => mapStore.updateStartEndOfDayTimeWroking({ open: false, startTime: 0, endTime: 0 }))
  await screen.findByRole("button", { name: texts.StartDay })
})

test("a day that began later than the phone's clock tells has no working hours yet", async () => {
  const { mapStore } = await show("clock-behind")
  const hour = 3_600_000
  // The start lies an hour and a half ahead, so the time worked so far would be negative. The
  // screen has to show 00:00 instead.
  const day = { open: true, startTime: Date.now() + 1.5 * hour, endTime: Date.now() + 9 * hour }
  await act(() => mapStore.updateStartEndOfDayTimeWroking(day))
  expect(await screen.findByText("00:00", undefined, { timeout: 3000 })).toBeOnTheScreen()
})

test("a day begins where the representative is, or anywhere if he may; the menu opens only then", async () => {
  const { representativeStore } = await show("no-position")
  const { repData } = representativeStore
  // Copies the representative's data and replaces one permission, so that the other rights stay as
  // they were.
  const allow = (repCanStartDayWithoutGpsSignal: boolean) =>
    act(() =>
      representativeStore.updateRepData({
        ...repData,
        permissions: { ...repData.permissions, repCanStartDayWithoutGpsSignal },
      }),
    )
  allow(false)
  press(texts.StartDay)
  // With neither a position nor the permission, the press leads to this message and not to the
  // question that begins a day.
  expect(alert).toHaveBeenLastCalledWith(
    "Orvanta Pro",
    en.common.cannotStartDayWithoutGPS,
    expect.anything(),
    expect.anything(),
  )
  await answer(en.common.ok)
  allow(true)
  press(texts.StartDay)
  expect(options()).toMatchObject({ swipeEnabled: false })
  await answer(texts.startDay)
  await screen.findByText(texts.workday)
  // The option changes only after the day has opened, so it is awaited instead of read at once.
  await waitFor(() => expect(options()).toMatchObject({ swipeEnabled: true }))
  await moveTo(31.9)
})

test("until the day is open, keys and screen readers reach nothing of Home but its start", async () => {
  const { mapStore } = await show("covered")
  await moveTo(31.9)
  // Queries leave out what is hidden from screen readers, so the covered switch has to be asked
  // for explicitly. The same element is pressed again once the day is open.
  const nearBy = screen.getByLabelText(texts.nearByClient, { includeHiddenElements: true })
  alert.mockClear()
  fireEvent.press(nearBy)
  expect(alert).not.toHaveBeenCalled()
  await act(mapStore.startWorkingDay)
  await screen.findByText(texts.workday)
  fireEvent.press(nearBy)
  expect(alert).toHaveBeenCalledTimes(1)
  await answer(en.common.cancel)
})

test("a second, hasty press on the sign-out asks nothing more", async () => {
  await show("hasty sign-out")
  alert.mockClear()
  const signOut = await screen.findByRole("button", { name: en.darwerContent.logingOut })
  // Both presses come before the first has had time to open its question, which is when a second
  // question could slip in.
  fireEvent.press(signOut)
  fireEvent.press(signOut)
  await waitFor(() => expect(alert).toHaveBeenCalledTimes(1))
  await answer(en.common.no)
  // The next question would wait for this answer.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  expect(alert).toHaveBeenCalledTimes(1)
})

test("a day that ends asks about unsent work first", async () => {
  const { synchronizationStore } = await show("unsent", runningDay())
  await moveTo(31.9)
  // One unsent request is enough to bring up the second question when the day ends.
  act(() => synchronizationStore.setCountOfUnsyncedRequests(1))
  press(texts.endDay)
  await answer(texts.endDay)
  expect(alert.mock.lastCall?.[0]).toBe(texts.youHaveUnsyncedActivities)
  // The first answer alone must send nothing: the request may go out only after the second.
  expect(office.world("unsent").calls("PUT /sales/day")).toEqual([])
  await answer(texts.endDayAnyway)
  await screen.findByText(texts.StartDay)
  expect(office.world("unsent").calls("PUT /sales/day")).toHaveLength(1)
})

test("a back office that hangs keeps nobody from trying again, and its late answer counts", async () => {
  const { mapStore } = await show("hangs")
  await moveTo(31.9)
  type Day = Awaited<ReturnType<typeof mapStore.startWorkingDay>>
  let answerLate = (_day: Day) => {}
  const late = new Promise<Day>((resolve) => {
    answerLate = resolve
  })
  jest.spyOn(mapStore.environment.api, "startTimeWorking").mockReturnValue(late)
  // Looks the button up afresh at each call, since its state changes between the checks.
  const start = () => screen.getByRole("button", { name: texts.StartDay })

  // Faked before the press, so that the timeout which the press starts obeys
  // `advanceTimersByTime`.
  jest.useFakeTimers()
  press(texts.StartDay)
  await answer(texts.startDay)
  expect(start()).toBeDisabled()
  // A minute passes without an answer, after which the button must work again.
  act(() => jest.advanceTimersByTime(60_000))
  expect(start()).toBeEnabled()
  jest.useRealTimers()

  const { startTime, endTime } = runningDay()
  answerLate({ startTime, endTime, timeZone: "", startTimes: [], endTimes: [], plan: {}, odometer: 0 })
  expect(await screen.findByText(texts.workday)).toBeOnTheScreen()
})

test("a late answer to the end of a day leaves the next one open", async () => {
  const { mapStore } = await show("late-answer", runningDay())
  await moveTo(31.9)
  let answerLate = (_day: { startTime: number; endTime: number; plan: object }) => {}
  const late = new Promise<Parameters<typeof answerLate>[0]>((resolve) => {
    answerLate = resolve
  })
  // Holds back only the first ending. The second press gets its answer from the office as usual.
  jest.spyOn(mapStore.environment.api, "endTimeWorking").mockReturnValueOnce(late)
  jest.useFakeTimers()
  press(texts.endDay)
  await answer(texts.endDay)
  act(() => jest.advanceTimersByTime(60_000))
  jest.useRealTimers()

  press(texts.endDay)
  await answer(texts.endDay)
  await waitFor(() => screen.getByText(texts.StartDay))
  press(texts.StartDay)
  await answer(texts.startDay)
  await screen.findByText(texts.workday)
  // The first ending is answered only now, when the next day is already running.
  await act(async () => answerLate({ startTime: 0, endTime: 0, plan: {} }))
  // Leaves time for a wrong closing to happen; without it the checks could pass too early.
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)))
  expect(screen.getByText(texts.workday)).toBeOnTheScreen()
  expect((await mapStore.getStartEndOfDayTimeWorking()).open).toBe(true)
})

test("a visit that begins while the back office still ends the day goes on", async () => {
  const { visitStore } = await show("late-end", runningDay())
  await moveTo(31.9)
  // The delay of 200 ms leaves a gap between the request and its answer, in which the visit
  // begins.
  office.world("late-end").fail({ call: "PUT /sales/day", delayMs: 200 })
  press(texts.endDay)
  await answer(texts.endDay)
  act(() => visitStore.updateCurrentVisitData({ visitId: "begun meanwhile" }))
  await screen.findByText(texts.StartDay)
  expect(visitStore.currentVisitData.visitId).toBe("begun meanwhile")
})

test("a day that is over by the phone's clock doesn't begin, and the reason is told", async () => {
  await show("wrong-clock")
  await moveTo(31.9)
  const toast = jest.spyOn(Toast, "show")
  // The value is computed once, so the clock stands still two days ahead, long after the end of
  // any day that the office would give today.
  const clock = jest.spyOn(Date, "now").mockReturnValue(Date.now() + 48 * 3_600_000)
  press(texts.StartDay)
  await answer(texts.startDay)
  await waitFor(() => expect(toast).toHaveBeenCalledWith(expect.objectContaining({ text1: texts.timeError })))
  clock.mockRestore()
  expect(screen.getByText(texts.StartDay)).toBeOnTheScreen()
  expect((await StartEndDayTimeHelper.getStartEndOfDayTimeWorking()).open).toBe(false)
})

test("who wants to see the clients nearby before the map is open hears nothing of the map", async () => {
  const { mapStore, setupStore } = await show("nearby", runningDay())
  await setupStore.getAllClients()
  await moveTo(31.9)
  // An earlier test spies on the same function, so its calls are cleared before this test counts
  // its own.
  const toast = jest.spyOn(Toast, "show").mockClear()
  fireEvent.press(screen.getByRole("switch", { name: texts.nearByClient }))
  await answer(en.common.continue)
  await waitFor(() => expect(mapStore.showNearByClients).toBe(true))
  await act(() => new Promise((resolve) => setTimeout(resolve, 100)))
  // Compares the whole list, so that an additional toast about the map fails the test, even if the
  // expected one is there.
  expect(toast.mock.calls.map(([{ text1 }]) => text1)).toEqual([texts.nearByActivated])
})
