import { render, screen } from "@testing-library/react-native"
import { View } from "react-native"
import { returnItems } from "./invoice-lines"

test.each([
  { product_id: "p1", variant_id: "v1", product_name: "Milk", variant_name: "1 l" },
  { product_id: { name: "Milk" }, variant_id: { name: "1 l" } },
])("a receipt names what came back, whether it comes whole or as ids: %j", (variant) => {
  const amounts = {
    qty: 1,
    base_unit_qty: 1,
    price: 900,
    discounted_price: 900,
    tax_total: 0,
    line_total: 900,
  }
  render(<View>{returnItems({ lines: [{ ...amounts, variant }], units: [], totalKey: "line_total" })}</View>)
  expect(screen.getByText(/Milk- 1 l/)).toBeTruthy()
})
