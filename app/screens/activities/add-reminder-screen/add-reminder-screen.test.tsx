import { act, render, screen } from "@testing-library/react-native"
import { Empty, stacked } from "../../../components/navigating/testing"
import { RootStoreProvider } from "../../../models"
import { phoneAtClient } from "../../../models/visit-store/testing"
import { startTestOffice } from "../../../services/api/testing"
import { ReminderScreen } from "../reminder-screen"
import { AddReminderScreen } from "."

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a reminder that is half written stays when another one is written over it", async () => {
  const { stores } = await phoneAtClient("half-written")
  const { reminderStore } = stores
  const { navigation, view } = stacked({ home: Empty, reminder: AddReminderScreen, order: Empty })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("reminder"))
  await act(async () => reminderStore.updateReminderName("Call back"))
  await act(async () => navigation.navigate("order"))
  await act(async () => {
    reminderStore.clearReminder()
    reminderStore.updateReminderName("Another client's")
  })
  await act(async () => navigation.goBack())
  expect(reminderStore).toMatchObject({ reminderName: "Call back", reminderVisibilty: "public" })
})

test("who comes back to the reminders after a night sees those of the new day", async () => {
  const { stores } = await phoneAtClient("next-day")
  const { navigation, view } = stacked({ reminders: ReminderScreen, order: Empty })
  render(<RootStoreProvider value={stores}>{view}</RootStoreProvider>)
  await act(async () => navigation.navigate("order"))
  const tomorrow = new Date(Date.now() + 24 * 3_600_000)
  jest.useFakeTimers({ now: tomorrow, doNotFake: ["nextTick", "queueMicrotask", "setImmediate"] })
  await act(async () => navigation.goBack())
  jest.useRealTimers()
  expect(screen.getByRole("tab", { selected: true })).toHaveTextContent(
    new RegExp(`\\D${tomorrow.getDate()}$`),
  )
})
