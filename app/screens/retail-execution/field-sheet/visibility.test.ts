import { canShowConditionField, compareArraysByOperator } from "./visibility"

test.each<[values: unknown[], operator: string, wanted: unknown[], holds: boolean]>([
  [["5"], "eq", [5], false],
  [["5"], "lte", [10], true],
  [["10"], "lt", ["9"], true],
  [["2024-05-01"], "gte", ["2024-04-30"], true],
  [["much"], "gte", [0], false],
  [[undefined], "lte", [0], false],
  [[null], "lte", [0], true],
  [["b"], "in", ["a", "b", "c"], true],
  [["d"], "nin", ["a", "b"], true],
  [[null], "ne", ["a"], true],
  [["a"], "eq", ["a", "b"], false],
  [["x", "b"], "eq", ["a", "b"], true],
  [[], "nin", ["a"], false],
  [[], "ne", [], false],
  [["a"], "like", ["a"], false],
])("%j %s %j: %s", (values, operator, wanted, holds) => {
  expect(compareArraysByOperator(values, wanted, operator)).toBe(holds)
})

const answers = [
  { _id: "yes", value: true },
  { _id: "no", value: false },
]
const isTrue = (field_id: string) => ({ field_id, operator: "eq", value: [true] })

test.each([
  { operator: "and", fields: ["yes", "no"], isShown: false },
  { operator: "and", fields: ["yes", "left out"], isShown: true },
  { operator: "or", fields: ["yes", "no"], isShown: true },
  { operator: "or", fields: ["no"], isShown: false },
  { operator: "or", fields: ["left out"], isShown: false },
  { operator: null, fields: ["no"], isShown: true },
  { operator: "or", fields: [], isShown: true },
])("$operator of $fields: $isShown", ({ operator, fields, isShown }) => {
  const visibility = { operator, conditions: fields.map(isTrue) }
  expect(canShowConditionField({ visibility }, answers, ({ value }) => value)).toBe(isShown)
})
