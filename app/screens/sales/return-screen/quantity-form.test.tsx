import { fireEvent, render, screen } from "@testing-library/react-native"
import { translate } from "../../../i18n"
import { QuantityForm } from "./quantity-form"

test("who types 0, with the keyboard still open, doesn't take one piece back", () => {
  const onSave = jest.fn()
  const unit = { _id: "piece", name: "Piece", factor: 1, parent: "" }
  render(<QuantityForm units={[{ unit, most: 5 }]} onSave={onSave} onCancel={() => {}} />)
  for (const text of ["0", "2"]) {
    fireEvent.changeText(screen.getByLabelText(translate("SalesTransferScreen.quantity")!), text)
    fireEvent.press(screen.getByText(translate("common.save")!))
  }
  expect(onSave.mock.calls).toEqual([[{ qty: 2, measureunit: unit }]])
})
