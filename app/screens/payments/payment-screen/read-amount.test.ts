import { readAmount } from "./read-amount"

test.each([
  ["4.25", 4250],
  ["1.001", 1001],
  ["7abc", 0],
  ["٣٫٥", 3500],
  ["2,5", 2500],
  ["-3", 0],
  ["", 0],
  ["abc", 0],
])("%s is an amount of %i", (text, amount) => {
  expect(readAmount(text)).toBe(amount)
})
