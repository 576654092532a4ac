type Condition = {
  readonly field_id: string
  readonly operator: string | null
  readonly value: readonly unknown[]
}
type Field = {
  readonly _id: string
  readonly visibility: { readonly operator: string | null; readonly conditions: readonly Condition[] } | null
}

/** Texts by their letters; everything else as the number that it says. */
const inOrder = (one: unknown, other: unknown, isInOrder: (order: number) => boolean) => {
  if (typeof one === "string" && typeof other === "string")
    return isInOrder(one < other ? -1 : one > other ? 1 : 0)
  const difference = Number(one) - Number(other)
  return !Number.isNaN(difference) && isInOrder(difference)
}

/** Of a value and what it is compared with, place by place. */
const relations: Readonly<Record<string, (value: unknown, wanted: unknown) => boolean>> = {
  eq: (value, wanted) => value === wanted,
  ne: (value, wanted) => value !== wanted,
  lte: (value, wanted) => inOrder(value, wanted, (order) => order <= 0),
  lt: (value, wanted) => inOrder(value, wanted, (order) => order < 0),
  gte: (value, wanted) => inOrder(value, wanted, (order) => order >= 0),
}

export const compareArraysByOperator = (
  values: readonly unknown[],
  wanted: readonly unknown[],
  operator: string | null,
) => {
  if (operator === "in") return values.some((value) => wanted.includes(value))
  if (operator === "nin") return values.some((value) => !wanted.includes(value))
  const relation = relations[operator ?? ""]
  if (!relation || values.length !== wanted.length) return false
  return values.some((value, index) => relation(value, wanted[index]))
}

/**
 * Whether a field shows, by the answers to others of its entry. It looks only at those that its conditions name, and
 * passes over a condition whose field the entry doesn't have.
 */
export const canShowConditionField = <Other extends { readonly _id: string }>(
  { visibility }: Pick<Field, "visibility">,
  fields: readonly Other[],
  answerTo: (field: Other) => unknown,
) => {
  const { operator, conditions = [] } = visibility ?? {}
  if (conditions.length === 0 || (operator !== "and" && operator !== "or")) return true
  const holds = conditions.flatMap((condition) => {
    const field = fields.find(({ _id }) => _id === `${condition.field_id}`)
    if (!field) return []
    const value = answerTo(field)
    return [
      compareArraysByOperator(Array.isArray(value) ? value : [value], condition.value, condition.operator),
    ]
  })
  return operator === "or" ? holds.includes(true) : !holds.includes(false)
}
