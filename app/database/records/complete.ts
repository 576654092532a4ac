import { madeOnce } from "../../platform/sql/made-once"
import type { RecordOf, SchemaName, ValuesOf } from "../engine/types"
import { schemas } from "../schemas"

/** How each field of a schema is filled, worked out once: a pull brings thousands of records. */
const plans = madeOnce((schemaName: SchemaName) =>
  Object.entries(schemas[schemaName].fields).map(([name, spec]) => {
    const type: string = typeof spec === "string" ? spec : spec.type
    const target = type.replace("[]", "")
    return {
      name,
      isList: type.endsWith("[]"),
      isText: type.startsWith("string"),
      linked: target in schemas ? (target as SchemaName) : undefined,
      standard: typeof spec === "string" ? null : spec.default,
      isNeeded: ["string", "int", "double", "bool", "date"].includes(`${spec}`),
    }
  }),
)

/** One of a list that lacks what it can't be without, such as its id, must not keep all the others away. */
const whole = (schemaName: SchemaName, items: readonly unknown[]) => {
  const needed = plans(schemaName).filter(({ isNeeded }) => isNeeded)
  return items.filter((item) => needed.every(({ name }) => (Object(item)[name] ?? null) !== null))
}

/**
 * A received record with all that hangs on it, in the very form in which it is read again: so it can be compared with the
 * stored one, and what it doesn't mention any more takes its default.
 */
export const completeRecord = <Name extends SchemaName>(
  schemaName: Name,
  given: ValuesOf<Name>,
): RecordOf<Name> => {
  const received: Readonly<Record<string, unknown>> = given
  const complete: Record<string, unknown> = {}
  for (const { name, isList, isText, linked, standard } of plans(schemaName)) {
    const value = received[name]
    if (isList) {
      const items = Array.isArray(value) ? value : []
      complete[name] = linked
        ? whole(linked, items).map((item) => completeRecord(linked, Object(item)))
        : items
    } else if (value === undefined || value === null) complete[name] = standard
    else if (linked) complete[name] = completeRecord(linked, value)
    else if (!isText || typeof value === "string") complete[name] = value
    else complete[name] = typeof value === "object" ? JSON.stringify(value) : `${value}`
  }
  // Each field has got the value that its type asks for.
  return complete as RecordOf<Name>
}
