/*
 * Tests the fields as a user meets them, finding buttons and checkboxes by role and accessible
 * name. Covered are what the multiple choice hands over on closing and clearing, and how a yes is
 * taken back.
 */
import { fireEvent, render, screen } from "@testing-library/react-native"
import { translate } from "../../../i18n"
import { formOption } from "../../../utils/form-answers"
import { MultiplePickerField, YesNoField } from "."

const [red, green, blue] = ["Red", "Green", "Blue"].map(formOption)
/**
 * The type checker can't know that the mapped array has three entries, hence the assertions.
 */
const data = [red!, green!, blue!]
const press = (name: string) => fireEvent.press(screen.getByRole("button", { name }))
const tick = (name: string) => fireEvent.press(screen.getByRole("checkbox", { name }))

test("what is ticked is kept on every way out, in its order, also when the options came anew", () => {
  const onSubmit = jest.fn()
  // A separate object, not the one in `data`: it shows as ticked only if options are compared by
  // value.
  const chosenBefore = [formOption("Blue")]
  render(<MultiplePickerField label="Colours" data={data} selectedData={chosenBefore} onSubmit={onSubmit} />)
  press(`${translate("common.edit")} Colours`)
  expect(screen.getByRole("checkbox", { name: "Blue", checked: true })).toBeTruthy()
  tick("Red")
  tick("Green")
  // Blue was ticked at the start, so this takes it away and leaves red and green.
  tick("Blue")
  press(translate("common.cancel"))
  // Comparing all calls also proves that closing submitted just once.
  expect(onSubmit.mock.calls).toEqual([[[red, green]]])
})

test("clearing takes away also what a search hides", () => {
  const onSubmit = jest.fn()
  render(<MultiplePickerField label="Colours" data={data} selectedData={[red!]} onSubmit={onSubmit} />)
  press(`${translate("common.edit")} Colours`)
  fireEvent.changeText(screen.getByLabelText(translate("multiplePickerField.search")), "bl")
  // Red is ticked but hidden when everything is cleared.
  expect(screen.queryByRole("checkbox", { name: "Red" })).toBeNull()
  press(translate("common.clearAll"))
  // Ends the search, so that Red can be seen again, now without its tick.
  fireEvent.changeText(screen.getByLabelText(translate("multiplePickerField.search")), "")
  expect(screen.getByRole("checkbox", { name: "Red", checked: false })).toBeTruthy()
  expect(onSubmit).toHaveBeenCalledWith([])
})

test("a yes can be taken back, a missing answer can't", () => {
  const onSelect = jest.fn()
  const { rerender } = render(<YesNoField preset="checkbox" selected="YES" onSelect={onSelect} />)
  tick("NONE")
  expect(onSelect).toHaveBeenCalledWith("NONE")
  // Without an answer neither of the two boxes may be ticked.
  rerender(<YesNoField preset="checkbox" onSelect={onSelect} />)
  expect(screen.getAllByRole("checkbox", { checked: false })).toHaveLength(2)
})
