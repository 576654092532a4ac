/*
 * Drives the dialog through its visible texts and records its callbacks in `calls`, in the order
 * they come, so that closing before submitting is checked too.
 */
import { fireEvent, render, screen } from "@testing-library/react-native"
import { SingleListSelect } from "."

const calls: unknown[] = []
// Emptied in place, because the callbacks push to this same array.
beforeEach(() => calls.splice(0))

const feedback = [
  { _id: "1", label: "Order taken" },
  { _id: "2", label: "Owner absent" },
]
const dialog = (isVisible: boolean, data = feedback) => (
  <SingleListSelect
    isVisible={isVisible}
    data={data}
    id="_id"
    name="label"
    hideCancel
    closeModal={() => calls.push("close")}
    handleSubmit={(row, position) => calls.push([row.label, position])}
  />
)

test("a choice closes the dialog, is handed on, and stays marked for the next time", () => {
  // The rows arrive after the dialog was made.
  const { rerender } = render(dialog(false, []))
  rerender(dialog(true))
  // Nothing is chosen yet, so the press neither closes nor submits.
  fireEvent.press(screen.getByText("SUBMIT"))
  expect(calls).toEqual([])

  fireEvent.press(screen.getByText("Owner absent"))
  fireEvent.press(screen.getByText("SUBMIT"))
  expect(calls).toEqual(["close", ["Owner absent", 1]])

  // Rerendering keeps the component mounted, and with it the choice.
  rerender(dialog(false))
  rerender(dialog(true))
  expect(screen.getByRole("radio", { checked: true })).toHaveTextContent(/Owner absent/)
})

// `hideCancel` is set here too, but an empty list overrides it.
test("without rows the dialog can be left", () => {
  render(dialog(true, []))
  fireEvent.press(screen.getByText("Close"))
  expect(calls).toEqual(["close"])
})
