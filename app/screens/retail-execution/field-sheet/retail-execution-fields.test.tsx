/*
 * Mounts the whole sheet with one stored entry, presses save while a required answer is missing,
 * and checks that a message appears and nothing is saved.
 */
import { fireEvent, render, screen } from "@testing-library/react-native"
import Toast from "react-native-toast-message"
import { stacked } from "../../../components/navigating/testing"
import { translate } from "../../../i18n"
import type { Source } from "./open-entries"
import { RetailExecutionFields } from "./retail-execution-fields"

/**
 * "Remark" has an answer on purpose: an entry without any would be left out of the save, and the
 * empty "Price" would go unnoticed.
 */
const fields = [
  { _id: "price", name: "Price", type: "Text", isRequired: true },
  { _id: "remark", name: "Remark", type: "Text", value: "Dusty" },
]
const entry = { uuid: "1", fields } as unknown as Source["values"][number]
const source = { values: [entry], previous_results: [] } as unknown as Source
const save = jest.fn()
const Sheet = () => (
  <RetailExecutionFields
    source={source}
    entries={entry}
    getMediaPayloadById={async () => null}
    updateValues={save}
    onClose={() => {}}
  />
)

test("who saves without a required answer is told so: its mark can be far above the button", async () => {
  const show = jest.spyOn(Toast, "show").mockReturnValue()
  render(stacked({ sheet: Sheet }).view)
  // The button has to be waited for, since the sheet shows only a spinner until the stored entries
  // have been prepared.
  fireEvent.press(await screen.findByText(translate("common.save")))
  expect(show).toHaveBeenCalledWith(
    expect.objectContaining({ text1: translate("formsScreen.pleaseFillAllFields") }),
  )
  expect(save).not.toHaveBeenCalled()
})
