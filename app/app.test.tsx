import { act, render, screen, waitFor } from "@testing-library/react-native"
import { reloadAppAsync } from "expo"
import { AppState, type AppStateStatus } from "react-native"
import { App } from "./app"
import { DB } from "./database"
import { crashReporter } from "./platform/crash-reporter"

jest.mock("expo", () => ({ ...jest.requireActual("expo"), reloadAppAsync: jest.fn(async () => {}) }))

test("a start that fails is told and reported, although nobody gets as far as the sign-in", async () => {
  jest.spyOn(DB, "open").mockRejectedValue(new Error("file is not a database"))
  const sending = jest.spyOn(crashReporter, "sendWaiting")
  render(<App />)
  expect(await screen.findByText("file is not a database")).toBeOnTheScreen()
  expect(sending).toHaveBeenCalled()
})

test("an iPhone that wakes the application before it is first unlocked begins anew as soon as somebody looks", async () => {
  jest.spyOn(DB, "open").mockRejectedValue(new Error("the phone is locked"))
  AppState.currentState = "background"
  const listen = jest.spyOn(AppState, "addEventListener")
  const tell = (to: AppStateStatus) => {
    for (const [event, listener] of listen.mock.calls) if (event === "change") listener(to)
  }
  const sending = jest.spyOn(crashReporter, "sendWaiting").mockClear()
  render(<App />)
  await waitFor(() => expect(sending).toHaveBeenCalled())
  await act(async () => tell("inactive"))
  expect(screen.queryByText("the phone is locked")).toBeNull()
  expect(reloadAppAsync).not.toHaveBeenCalled()
  await act(async () => tell("active"))
  expect(reloadAppAsync).toHaveBeenCalledTimes(1)
})
