type Condition = {
  readonly field_id: string
  readonly operator: string | null
  readonly value: readonly unknown[]
}
type Field = {
  readonly _id: string
  readonly visibility: { readonly operator: string | null; readonly conditions: readonly Condition[] } | null
}

/** Compares two texts alphabetically, and everything else as numbers. */
const inOrder = (one: unknown, other: unknown, isInOrder: (order: number) => boolean) => {
  if (typeof one === "string" && typeof other === "string")
    return isInOrder(one < other ? -1 : one > other ? 1 : 0)
  const difference = Number(one) - Number(other)
  return !Number.isNaN(difference) && isInOrder(difference)
}

/** Compare a value with the wanted one. Lists are compared element by element. */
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
 * Whether a field is shown, depending on the answers to other fields of its entry. Conditions on a field that
 * the entry doesn't have are ignored.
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
