import { act, fireEvent, render, screen } from "@testing-library/react-native"
import { createRef } from "react"
import { translate } from "../../i18n"
import type { SheetHandle } from "../bottom-sheet"
import { PickerActionSheet } from "."

const options = ["Al-Nour", "Cairo Foods"].map((name) => ({ _id: name, name }))

const openPicker = (props: { title: string; getPage?: (page: number) => void; submitBtn?: jest.Mock }) => {
  const sheet = createRef<SheetHandle>()
  render(
    <PickerActionSheet
      actionSheetRef={sheet}
      options={options}
      hasPages
      color="orange"
      submitBtn={jest.fn()}
      {...props}
    />,
  )
  act(() => sheet.current?.show())
}

test.each([
  { title: "chain", asked: [1, 2, 3] },
  { title: "area", asked: [] },
])("$title asks for the pages $asked", ({ title, asked }) => {
  const getPage = jest.fn()
  openPicker({ title, getPage })
  for (let end = 0; end < 3; end++) fireEvent(screen.getByText("Al-Nour"), "endReached")
  expect(getPage.mock.calls.flat()).toEqual(asked)
})

test("only the mark chooses, and nothing chosen is an answer too", () => {
  const submitBtn = jest.fn()
  openPicker({ title: "client", submitBtn })
  const submit = () => fireEvent.press(screen.getByText(translate("common.submit")))
  fireEvent.press(screen.getByText("Al-Nour"))
  submit()
  fireEvent.press(screen.getByRole("radio", { name: "Al-Nour" }))
  submit()
  expect(submitBtn.mock.calls).toEqual([[[]], [[{ ...options[0], is_selected: true }]]])
})
