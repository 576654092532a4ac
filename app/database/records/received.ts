import type { RecordOf, SchemaName, ValuesOf } from "../engine/types"
import { schemas } from "../schemas"
import { database, keyOf } from "./collection"

type AsReceived<Field, Stored> =
  | (Field extends "customFields" ? object : never)
  | (Stored extends Date | null ? string : never)
  | (string extends keyof Stored ? object : never)

/**
 * What a record is made from: any part of its fields, also as the back office sends them, with dates as text, custom
 * fields as an object and the whole client where a few facts about it are kept.
 */
export type GivenTo<Name extends SchemaName> = {
  readonly [Field in keyof RecordOf<Name>]?: ValuesOf<Name>[Field] | AsReceived<Field, RecordOf<Name>[Field]>
}

const isObject = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === "object" && value !== null && !(value instanceof Date)

/** Brings a received value into the form in which a field of this type holds it. */
export const asHeld = (type: string, value: unknown) => {
  if (type === "date?" && typeof value === "string") return value ? new Date(value) : null
  if (!isObject(value)) return value
  if (type === "string" || type === "string?") return JSON.stringify(value)
  if (type === "dictionary")
    return Object.fromEntries(Object.entries(value).filter(([, item]) => !isObject(item)))
  return value
}

/** Whether a new record of the schema needs more than its key. */
const needsMore = (schemaName: SchemaName) =>
  Object.entries(schemas[schemaName].fields).some(
    ([name, spec]) =>
      name !== keyOf(schemaName) && typeof spec === "string" && /^(string|int|double|bool|date)$/.test(spec),
  )

const isUnknownReference = (schemaName: SchemaName, value: unknown) => {
  const key = keyOf(schemaName)
  if (!key || !isObject(value)) return false
  const names = Object.keys(value)
  const isReference = names.length === 1 && names[0] === key && needsMore(schemaName)
  return isReference && !database().get(schemaName, String(value[key]))
}

/** The back office refers to records by their key alone. One that never reached this phone can't be linked. */
export const withoutUnknownReferences = (type: string, value: unknown) => {
  const linked = type.replace("[]", "")
  if (!(linked in schemas)) return value
  const schemaName = linked as SchemaName
  if (Array.isArray(value)) return value.filter((item) => !isUnknownReference(schemaName, item))
  return isUnknownReference(schemaName, value) ? null : value
}
