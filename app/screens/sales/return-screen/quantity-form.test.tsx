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

test("who types pieces while cartons are chosen doesn't take all of them back", () => {
  const onSave = jest.fn()
  const [carton, piece] = [12, 1].map((factor) => ({
    _id: `${factor}`,
    name: `Of ${factor}`,
    factor,
    parent: "",
  }))
  const units = [
    { unit: carton!, most: 2 },
    { unit: piece!, most: 24 },
  ]
  render(<QuantityForm units={units} onSave={onSave} onCancel={() => {}} />)
  const save = () => fireEvent.press(screen.getByText(translate("common.save")!))
  const quantity = screen.getByLabelText(translate("SalesTransferScreen.quantity")!)
  fireEvent.changeText(quantity, "5")
  save()
  // The blur limits the quantity, since there are only two cartons.
  fireEvent(quantity, "blur")
  fireEvent.press(screen.getByText("Of 1"))
  save()
  expect(onSave.mock.calls).toEqual([[{ qty: 5, measureunit: piece }]])
})
