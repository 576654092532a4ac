import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { DelayedInput } from "."

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test("one report for each pause, with the empty text while the text is too short", () => {
  const reported: string[] = []
  const { unmount } = render(
    <DelayedInput
      placeholder="Clients"
      minLength={2}
      delayTimeout={500}
      onChangeText={(text) => reported.push(text)}
    />,
  )
  const type = (text: string, pause: number) => {
    fireEvent.changeText(screen.getByPlaceholderText("Clients"), text)
    act(() => jest.advanceTimersByTime(pause))
  }
  type("n", 100)
  type("no", 100)
  type("nou", 100)
  type("nour", 499)
  expect(reported).toEqual([])
  act(() => jest.advanceTimersByTime(1))
  type("no", 500)
  type("nour ", 500)
  expect(reported).toEqual(["nour", "", "nour"])

  type("nour", 100)
  unmount()
  jest.runAllTimers()
  expect(reported).toHaveLength(3)
})

test("the same text is reported again, since the field may have been cleared from outside", () => {
  const report = jest.fn()
  render(<DelayedInput placeholder="Clients" minLength={1} delayTimeout={100} onChangeText={report} />)
  for (const text of ["nour", "nour"]) {
    fireEvent.changeText(screen.getByPlaceholderText("Clients"), text)
    act(() => jest.advanceTimersByTime(100))
  }
  expect(report).toHaveBeenCalledTimes(2)
})
