/*
 * Runs the calendar screen with its stores against a test office, to check what happens when
 * answers come late or the network is missing at first. The office is started once for both tests,
 * and each test uses a name of its own for its phone.
 */
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native"
import { Alert } from "react-native"
import { SheetManager } from "../../../components/bottom-sheet"
import { stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import { RootStoreProvider } from "../../../models"
import { permit, phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { CalendarScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice({ clients: 120 })
})
afterAll(() => office.close())

// An alert is answered at once by its last button, since nobody is there to press it. One without
// buttons is left alone.
jest.spyOn(Alert, "alert").mockImplementation((_title, _message, buttons = []) => buttons.at(-1)?.onPress?.())

test("whoever has gone on to another day stays there when the deletion is through at last", async () => {
  const { stores } = await phoneAtClient("late-deletion")
  permit(stores, { repCanEditCalendar: true })
  const { calendarStore } = stores
  const world = office.world("late-deletion")
  const { view } = stacked({ calendar: CalendarScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  // The plan must be there before an entry can be taken from it.
  await waitFor(() => expect(calendarStore.plansList).not.toEqual({}))
  const today = calendarStore.selectedCalendarDay
  const { unRouted = [] } = calendarStore.plansList
  const { calendarId, name } = unRouted[0]!
  // Only the representative who made an entry may change it.
  world.tables.calendar.put({ _id: calendarId, editor: { _id: stores.representativeStore.repData.id } })

  fireEvent.press(await screen.findByText(name!))
  fireEvent.press(await screen.findByText(translate("common.all")!))
  // Set before the press on delete, so that the deletion is still under way while the next steps
  // choose another day.
  world.fail({ call: "PUT /sales/calendar/*", delayMs: 1000 })
  fireEvent.press(screen.getByText(`${translate("common.delete")} (`, { exact: false }))
  // The fault leaves the list once a request has met it, so from here on the deletion is waiting
  // at the office.
  await waitFor(() => expect(world.faults).toEqual([]))
  act(() => void SheetManager.hide("deleteClient"))
  fireEvent.press(screen.getAllByRole("tab", { selected: false })[0]!)
  const chosen = calendarStore.selectedCalendarDay
  expect(chosen).not.toBe(today)

  // The day is compared again only after this wait. Right after the press it would be equal in any
  // case and prove nothing.
  await waitFor(() => expect(world.calls("GET /sales/plan/*")).toHaveLength(2))
  expect(calendarStore.selectedCalendarDay).toBe(chosen)
  await waitFor(() => expect(screen.queryByText(translate("common.all")!)).toBeNull())
})

test("a calendar that was opened without a network has its plan once there is one", async () => {
  const { stores } = await phoneAtClient("opened-offline")
  // This must come before the render. The screen then finds no network when it opens and loads
  // nothing, so the plan can come only from the return of the network.
  stores.networkInfoStore.updateIsConnected(false)
  const { view } = stacked({ calendar: CalendarScreen })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  act(() => stores.networkInfoStore.updateIsConnected(true))
  await waitFor(() => expect(stores.calendarStore.plansList).not.toEqual({}))
})
