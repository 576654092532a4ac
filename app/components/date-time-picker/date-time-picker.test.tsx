import { fireEvent, render, screen } from "@testing-library/react-native"
import dayjs from "dayjs"
import { DateTimePicker } from "."

const calls: unknown[] = []
beforeEach(() => calls.splice(0))

const record = (date?: Date) => calls.push(date ? dayjs(date).format("YYYY-MM-DD HH:mm") : "no date")

test.each([
  { button: "Confirm", reported: ["hidden", "2026-03-17 17:30"] },
  { button: "Clear", reported: ["hidden", "no date"] },
  { button: "Cancel", reported: ["hidden"] },
])("$button first closes the dialog", ({ button, reported }) => {
  render(
    <DateTimePicker
      usePickerOnly
      showDatePicker
      closeAfterConfirm
      date={new Date(2026, 2, 4, 17, 30)}
      hidePicker={() => calls.push("hidden")}
      onConfirm={record}
    />,
  )
  fireEvent.press(screen.getByText("17"))
  fireEvent.press(screen.getByText(button))
  expect(calls).toEqual(reported)
})

test("a first choice is the middle of its day, so that it is that day in other time zones too", () => {
  jest.useFakeTimers({ now: new Date(2026, 2, 4, 1, 30) })
  render(<DateTimePicker onConfirm={record} />)
  fireEvent.press(screen.getByText("Show calendar"))
  fireEvent.press(screen.getByText("17"))
  fireEvent.press(screen.getByText("Confirm"))
  jest.useRealTimers()
  expect(calls).toEqual(["2026-03-17 12:00"])
})

test("no day before the earliest one can be had", () => {
  render(
    <DateTimePicker date={new Date(2026, 2, 4)} minimumDate={new Date(2026, 2, 20)} onConfirm={record} />,
  )
  fireEvent.press(screen.getByText("2026-03-04"))
  fireEvent.press(screen.getByText("17"))
  fireEvent.press(screen.getByText("Confirm"))
  expect(calls).toEqual([expect.stringContaining("2026-03-20")])
})
