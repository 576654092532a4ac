import { textIndex } from "./text-index"

test.each([
  { wanted: "", found: ["milk", "milk and more milk", "", "cheese"] },
  { wanted: "milk", found: ["milk", "milk and more milk"] },
  { wanted: "cheese", found: ["cheese"] },
  { wanted: "butter", found: [] },
])('"$wanted" finds each row that has it, once', ({ wanted, found }) => {
  const rows = ["milk", "milk and more milk", "", "cheese"]
  expect(textIndex(rows, (row) => row)(wanted)).toEqual(found)
})
