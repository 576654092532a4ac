import { render, screen } from "@testing-library/react-native"
import { App } from "./app"
import { DB } from "./database"
import { crashReporter } from "./platform/crash-reporter"

test("a start that fails is told and reported, although nobody gets as far as the sign-in", async () => {
  jest.spyOn(DB, "open").mockRejectedValue(new Error("file is not a database"))
  const sending = jest.spyOn(crashReporter, "sendWaiting")
  render(<App />)
  expect(await screen.findByText("file is not a database")).toBeOnTheScreen()
  expect(sending).toHaveBeenCalled()
})
