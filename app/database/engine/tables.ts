import { madeOnce } from "../../platform/sql/made-once"
import type { SqlValue } from "../../platform/sql/types"
import type { FieldSpec, Schema } from "./types"
import { codecs, isValueType, readList, shown, type ValueType, writeList } from "./values"

/** The row number: the order in which records were first stored. It links records without a key. */
export const ROW = "_row"

export const quoted = (name: string) => `"${name}"`

type ValueColumn = {
  kind: "value"
  type: ValueType
  /** Converts the value to the form of the column. Fails for a value of the wrong type. */
  write(value: unknown): SqlValue
  read(value: SqlValue): unknown
  /** A single value in the form in which it is compared with the field, or with the elements of its list. */
  writeCompared(value: unknown): SqlValue
}

export type Column = {
  name: string
  sql: string
  isList: boolean
  isOptional: boolean
  /** Whether a new record must be given a value. */
  isRequired: boolean
  /** The value of a new record that isn't given one. */
  standard?: SqlValue
} & (ValueColumn | { kind: "link"; target: Table })

const textTypes = new Set<ValueType>(["string", "mixed", "dictionary"])
export const holdsText = (column: Column) => column.kind === "value" && textTypes.has(column.type)

export type Table = {
  name: string
  sql: string
  columns: Column[]
  byName: Map<string, Column>
  /** Without a key, a record belongs to the record that links it and is deleted with it. */
  key: Column | undefined
  /** The column whose value other records store as their link. */
  linkedBy: string
}

export type Schemas = Readonly<Record<string, Schema>>
export type Tables = { get(name: string): Table | undefined; all(): Table[] }

/** The record itself is wrong: storing it again would fail again. */
export class WrongRecordError extends Error {}

export const wrongValue = (table: Table, field: string, problem: string, value: unknown) =>
  new WrongRecordError(`${table.name}.${field} ${problem}, not ${shown(value)}`)

const valueColumn = (
  table: Table,
  name: string,
  type: ValueType,
  isOptional: boolean,
  isList: boolean,
): ValueColumn => {
  const codec = codecs[type]
  const checked = (written: SqlValue | undefined, value: unknown, kind: string) => {
    if (written === undefined) throw wrongValue(table, name, `takes a ${kind} of type ${type}`, value)
    return written
  }
  const single = (value: unknown) => checked(codec.write(value), value, "value")
  // A field for whole numbers can be compared with any number.
  const comparable = codecs[type === "int" ? "double" : type]
  const writeCompared = (value: unknown) =>
    value === null ? null : checked(comparable.write(value), value, "value")
  if (!isList) {
    return {
      kind: "value",
      type,
      write: isOptional ? (value) => (value === null ? null : single(value)) : single,
      read: (value) => (value === null ? null : codec.read(value)),
      writeCompared,
    }
  }
  return {
    kind: "value",
    type,
    write: (value) => {
      // A missing list is stored as an empty one.
      const items = value ?? []
      return checked(Array.isArray(items) ? writeList(type, items, isOptional) : undefined, value, "list")
    },
    read: readList,
    writeCompared,
  }
}

const columnOf = (table: Table, tableOf: Tables["get"], name: string, spec: FieldSpec): Column => {
  const { type: fullType, default: given } =
    typeof spec === "string" ? { type: spec, default: undefined } : spec
  const [, type = "", mark, list] = /^(\w+)(\??)(\[\])?$/.exec(fullType) ?? []
  const isList = list !== undefined
  const shared = { name, sql: quoted(name), isList }

  if (!isValueType(type)) {
    const target = tableOf(type)
    if (!target) throw new Error(`${table.name}.${name} has the unknown type "${fullType}"`)
    return { ...shared, kind: "link", target, isOptional: true, isRequired: false }
  }

  const isOptional = mark === "?" || type === "mixed"
  const column = valueColumn(table, name, type, isOptional, isList)
  const standard = given ?? (type === "dictionary" ? {} : null)
  // Don't spread into a new object: with 859 columns, that takes half of the time in which a file opens.
  return Object.assign(column, shared, {
    isOptional,
    isRequired: !isList && !isOptional && standard === null,
    standard: standard === null ? undefined : column.write(standard),
  })
}

/**
 * One table for each schema, one column for each field. A table is made when it is first used, because a
 * start needs only a few.
 */
export const tablesOf = madeOnce((schemas: Schemas): Tables => {
  const made = new Map<string, Table>()
  const tableOf = (name: string) => {
    const known = made.get(name)
    if (known || !Object.hasOwn(schemas, name)) return known
    const { key, fields } = schemas[name]!
    const sql = quoted(name)
    const table: Table = { name, sql, columns: [], byName: new Map(), key: undefined, linkedBy: ROW }
    // Stored before its columns are made: they may link to records of the same table.
    made.set(name, table)
    table.columns = Object.entries(fields).map(([field, spec]) => columnOf(table, tableOf, field, spec))
    table.byName = new Map(table.columns.map((column) => [column.name, column]))
    if (key === undefined) return table
    table.key = table.byName.get(key)
    if (!table.key) throw new Error(`${name} has no field "${key}" for its key`)
    table.linkedBy = table.key.sql
    return table
  }
  return { get: tableOf, all: () => Object.keys(schemas).flatMap((name) => tableOf(name) ?? []) }
})
