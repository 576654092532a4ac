import { allowedPrice, creditProblem, isForbiddenGift, isOneMoreInVan, unitsInVan } from "./limits"

const rights = (above: boolean, below: boolean, zero = false) => ({
  repCanSellAboveProductPrice: above,
  repCanSellBelowProductPrice: below,
  repCanSellZeroProductPrice: zero,
})

test.each([
  { written: 2, may: rights(true, false), gets: 2 },
  { written: 1, may: rights(true, false), gets: 1.5 },
  { written: 1, may: rights(false, true), gets: 1 },
  { written: 0, may: rights(false, true), gets: 0 },
  { written: -1, may: rights(true, true), gets: 1.5 },
  { written: Number.NaN, may: rights(true, true), gets: 1.5 },
])("who writes $written in place of 1.5 gets $gets", ({ written, may, gets }) => {
  expect(allowedPrice(written, { price: 1500 }, may)).toBe(gets)
})

test("who may not give anything away can't do it by a price of his own either", () => {
  const lines = [{ price: 0 }, { price: 1500, overwritePrice: 0 }, { price: 1500, overwritePrice: null }]
  expect(lines.map((line) => isForbiddenGift(line, rights(true, true)))).toEqual([true, true, false])
  expect(lines.map((line) => isForbiddenGift(line, rights(true, true, true)))).toEqual([false, false, false])
})

test.each([
  { stocks: 30, qty: 1, units: 2, isOneMore: true },
  { stocks: 30, qty: 2, units: 2, isOneMore: false },
  { stocks: 10, qty: 1, units: 0, isOneMore: false },
  { stocks: null, qty: 1, units: 0, isOneMore: false },
])("$stocks pieces are $units dozens; beside $qty there is one more: $isOneMore", (given) => {
  const line = { stocks: given.stocks, measureunit: { factor: 12 }, base_unit_qty: given.qty * 12 }
  expect([unitsInVan(line), isOneMoreInVan(line)]).toEqual([given.units, given.isOneMore])
})

test.each([
  { title: "credit is left", balance: 40, problem: undefined },
  { title: "the document is too much", balance: 40, total: 70, problem: "exceeded" },
  { title: "he owes too much already", balance: 120, problem: "usedUp" },
  { title: "he has no limit", balance: 120, limit: null, problem: undefined },
  { title: "nobody has asked what he owes", balance: undefined, problem: "unknown" },
  { title: "nobody can ask", balance: undefined, isConnected: false, problem: "offline" },
  { title: "nobody can ask, nor has to", balance: undefined, isConnected: false, limit: null },
  { title: "the phone was offline", balance: undefined, limit: null, wasOffline: true, problem: "unknown" },
])("credit: $title", ({ title, problem, ...credit }) => {
  const usual = { isConnected: true, wasOffline: false, limit: 100, total: 60 }
  expect(creditProblem({ ...usual, ...credit })).toBe(problem)
})
