import { madeOnce } from "../../platform/sql/made-once"
import type { RecordOf, SchemaName } from "../engine/types"
import { codecs, isValueType } from "../engine/values"
import { schemas } from "../schemas"

/** How each field of a schema is filled, worked out once: a pull brings thousands of records. */
const plans = madeOnce((schemaName: SchemaName) =>
  Object.entries(schemas[schemaName].fields).map(([name, spec]) => {
    const fullType: string = typeof spec === "string" ? spec : spec.type
    const type = fullType.replace(/\W/g, "")
    return {
      name,
      type,
      isList: fullType.endsWith("[]"),
      mayHoldEmpty: type === "mixed",
      linked: type in schemas ? (type as SchemaName) : undefined,
      standard: typeof spec === "string" ? null : spec.default,
      isNeeded: ["string", "int", "double", "bool", "date"].includes(`${spec}`),
    }
  }),
)

/** The value as a field of this type takes it; null for one of the wrong kind. A text can be made of any. */
const fitting = (type: string, value: unknown) => {
  if (value === undefined || value === null) return null
  if (type !== "string") return isValueType(type) && codecs[type].write(value) !== undefined ? value : null
  if (typeof value === "string") return value
  return typeof value === "object" ? JSON.stringify(value) : `${value}`
}

const complete = (schemaName: SchemaName, received: Readonly<Record<string, unknown>>) => {
  const record: Record<string, unknown> = {}
  for (const { name, type, isList, mayHoldEmpty, linked, standard } of plans(schemaName)) {
    const value = received[name]
    if (linked) {
      const records = completeRecords(linked, isList ? value : [value])
      record[name] = isList ? records : (records[0] ?? null)
    } else if (isList) {
      const items = Array.isArray(value) ? value.map((item) => fitting(type, item)) : []
      record[name] = mayHoldEmpty ? items : items.filter((item) => item !== null)
    } else record[name] = fitting(type, value) ?? standard
  }
  return record
}

/**
 * Received records with all that hangs on them, in the very form in which they are read again: so they can be compared
 * with the stored ones, and what they don't mention any more takes its default. So does a value of the wrong kind, and one
 * that lacks what it can't be without, such as its id, is left out: neither must keep all the others away.
 */
export const completeRecords = <Name extends SchemaName>(schemaName: Name, received: unknown) => {
  const needed = plans(schemaName).filter(({ isNeeded }) => isNeeded)
  const isWhole = (record: unknown) =>
    typeof record === "object" &&
    record !== null &&
    needed.every(({ name, type }) => fitting(type, Reflect.get(record, name)) !== null)
  const whole = Array.isArray(received) ? received.filter(isWhole) : []
  // Each field has got the value that its type asks for.
  return whole.map((record) => complete(schemaName, record)) as RecordOf<Name>[]
}
