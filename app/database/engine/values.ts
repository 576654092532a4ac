import type { SqlValue } from "../../platform/sql/types"

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null
const isNumber = (value: unknown): value is number => typeof value === "number" && Number.isFinite(value)
const isDate = (value: unknown): value is Date => value instanceof Date && !Number.isNaN(value.getTime())

const packDate = (value: unknown) => (value instanceof Date ? { $date: value.getTime() } : value)
const unpackDate = (_name: string, value: unknown) =>
  isObject(value) && typeof value.$date === "number" && Object.keys(value).length === 1
    ? new Date(value.$date)
    : value
const readJson = (json: SqlValue): unknown =>
  JSON.parse(String(json), String(json).includes('{"$date":') ? unpackDate : undefined)

/**
 * How values of a type are written to a column and read from it. `write` returns undefined for a wrong one.
 */
type Codec = { write(value: unknown): SqlValue | undefined; read(value: SqlValue): unknown }

const asStored = (value: SqlValue): unknown => value

/**
 * Some back offices send numbers and flags as texts, and codes that are all digits as numbers: accept both.
 */
const textOf = (value: unknown) =>
  typeof value === "string" ? value : isNumber(value) ? String(value) : undefined
const numberOf = (value: unknown) => {
  const number = typeof value === "string" && value.trim() ? Number(value) : value
  return isNumber(number) ? number : undefined
}

export const codecs = {
  string: { write: textOf, read: asStored },
  int: {
    write: (value) => {
      const number = numberOf(value)
      return number === undefined ? undefined : Math.trunc(number)
    },
    read: asStored,
  },
  double: { write: numberOf, read: asStored },
  bool: {
    write: (value) => {
      if (value === "true" || value === "false") return Number(value === "true")
      return typeof value === "boolean" ? Number(value) : undefined
    },
    read: (value) => value === 1,
  },
  date: {
    write: (value) => (isDate(value) ? value.getTime() : undefined),
    read: (value) => new Date(Number(value)),
  },
  mixed: {
    write: (value) =>
      typeof value === "string" || typeof value === "boolean" || isNumber(value) || isDate(value)
        ? JSON.stringify(packDate(value))
        : undefined,
    read: readJson,
  },
  dictionary: {
    write: (value) =>
      isObject(value) && !Array.isArray(value)
        ? JSON.stringify(
            Object.fromEntries(Object.entries(value).map(([name, item]) => [name, packDate(item)])),
          )
        : undefined,
    read: readJson,
  },
} satisfies Record<string, Codec>

export type ValueType = keyof typeof codecs
export const isValueType = (type: string): type is ValueType => Object.hasOwn(codecs, type)

/** A list of values as JSON in one column, or null if it is empty. Returns undefined for a wrong value. */
export const writeList = (type: ValueType, values: readonly unknown[], mayHoldEmpty: boolean) => {
  const isRight = values.every((value) =>
    value == null ? mayHoldEmpty : codecs[type].write(value) !== undefined,
  )
  return isRight ? writeKeys(values.map((value) => itemOf(type, value))) : undefined
}
const itemOf = (type: ValueType, value: unknown) => {
  if (type === "mixed") return packDate(value)
  return value != null && (type === "string" || type === "int" || type === "double")
    ? codecs[type].write(value)
    : value
}
export const writeKeys = (values: readonly unknown[]) => (values.length > 0 ? JSON.stringify(values) : null)
export const readList = (value: SqlValue): unknown[] => (value === null ? [] : (readJson(value) as unknown[]))

/** A value as text for an error message, cut off: it can be a whole picture. */
export const shown = (value: unknown) => {
  const text = isObject(value) ? Object.prototype.toString.call(value) : String(JSON.stringify(value))
  return text.length > 60 ? `${text.slice(0, 60)}…` : text
}
