import { madeOnce } from "../../platform/sql/made-once"
import type { SqlValue } from "../../platform/sql/types"
import type { FieldSpec, Schema } from "./types"
import { codecs, isValueType, readList, shown, type ValueType, writeList } from "./values"

/** Where a record stands in the order in which its kind was first stored. Records without a key are linked by it. */
export const ROW = "_row"

export const quoted = (name: string) => `"${name}"`

type ValueColumn = {
  kind: "value"
  type: ValueType
  /** The value as the column holds it. A wrong one fails. */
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
  /** A new record must be given it. */
  isRequired: boolean
  /** What a new record has in the column when it isn't given. */
  standard?: SqlValue
} & (ValueColumn | { kind: "link"; target: Table })

const textTypes = new Set<ValueType>(["string", "mixed", "dictionary"])
export const holdsText = (column: Column) => column.kind === "value" && textTypes.has(column.type)

export type Table = {
  name: string
  sql: string
  columns: Column[]
  byName: Map<string, Column>
  /** Without one, records belong to the record that links them and go with it. */
  key: Column | undefined
  /** The column by which others link to it. */
  linkedBy: string
}

export type Schemas = Readonly<Record<string, Schema>>
export type Tables = { get(name: string): Table | undefined; all(): Table[] }

/** The record itself is at fault, and would be at any time. */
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
  // Whole numbers are compared with any number.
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
      // A list that isn't there has nothing in it.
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
  // Not spread into a new object: with 859 columns, that takes half of the time in which a file opens.
  return Object.assign(column, shared, {
    isOptional,
    isRequired: !isList && !isOptional && standard === null,
    standard: standard === null ? undefined : column.write(standard),
  })
}

/** One table for each schema, one column for each field. A start needs few of them: each is made when it is asked for. */
export const tablesOf = madeOnce((schemas: Schemas): Tables => {
  const made = new Map<string, Table>()
  const tableOf = (name: string) => {
    const known = made.get(name)
    if (known || !Object.hasOwn(schemas, name)) return known
    const { key, fields } = schemas[name]!
    const sql = quoted(name)
    const table: Table = { name, sql, columns: [], byName: new Map(), key: undefined, linkedBy: ROW }
    // Before its columns: its records may link others of their kind.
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
