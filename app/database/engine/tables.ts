import { madeOnce } from "../../platform/sql/made-once"
import type { SqlValue } from "../../platform/sql/types"
import type { FieldSpec, Schema } from "./types"
import { codecs, isValueType, readList, shown, type ValueType, writeList } from "./values"

/** Where a record stands in the order in which its kind was first stored. Records without a key are linked by it. */
export const ROW = "_row"

export const quoted = (name: string) => `"${name}"`

export type Column = {
  name: string
  sql: string
  isList: boolean
  isOptional: boolean
  /** A new record must be given it. */
  isRequired: boolean
  /** The clause of the table that gives new records the default. */
  defaultSql: string
} & ({ kind: "value"; type: ValueType } | { kind: "link"; target: Table })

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

export const wrongValue = (table: Table, field: string, problem: string, value: unknown) =>
  new Error(`${table.name}.${field} ${problem}, not ${shown(value)}`)

/** A value in the form that its column holds. */
export const writeValue = (table: Table, column: Column & { kind: "value" }, value: unknown): SqlValue => {
  if (column.isList) {
    const written = Array.isArray(value) ? writeList(column.type, value, column.isOptional) : undefined
    if (written === undefined)
      throw wrongValue(table, column.name, `takes a list of type ${column.type}`, value)
    return written
  }
  if (value === null && column.isOptional) return null
  const written = codecs[column.type].write(value)
  if (written === undefined)
    throw wrongValue(table, column.name, `takes a value of type ${column.type}`, value)
  return written
}

export const readValue = (column: Column & { kind: "value" }, value: SqlValue) =>
  column.isList ? readList(value) : value === null ? null : codecs[column.type].read(value)

const literal = (value: SqlValue) =>
  typeof value === "string" ? `'${value.replaceAll("'", "''")}'` : String(value)

const columnOf = (table: Table, tables: Map<string, Table>, name: string, spec: FieldSpec): Column => {
  const { type: fullType, default: given } =
    typeof spec === "string" ? { type: spec, default: undefined } : spec
  const [, type = "", optional, list] = /^(\w+)(\??)(\[\])?$/.exec(fullType) ?? []
  const isList = list !== undefined
  const shared = { name, sql: quoted(name), isList }

  if (!isValueType(type)) {
    const target = tables.get(type)
    if (!target) throw new Error(`${table.name}.${name} has the unknown type "${fullType}"`)
    return { ...shared, kind: "link", target, isOptional: true, isRequired: false, defaultSql: "" }
  }

  const column = { ...shared, kind: "value", type, isOptional: optional === "?" || type === "mixed" } as const
  const standard = given ?? (type === "dictionary" ? {} : undefined)
  return {
    ...column,
    isRequired: !isList && !column.isOptional && standard === undefined,
    defaultSql:
      standard === undefined || standard === null
        ? ""
        : ` DEFAULT ${literal(writeValue(table, { ...column, isRequired: false, defaultSql: "" }, standard))}`,
  }
}

/** One table for each schema, one column for each field. */
export const tablesOf = madeOnce((schemas: Readonly<Record<string, Schema>>) => {
  const tables = new Map<string, Table>()
  for (const name of Object.keys(schemas)) {
    tables.set(name, {
      name,
      sql: quoted(name),
      columns: [],
      byName: new Map(),
      key: undefined,
      linkedBy: ROW,
    })
  }
  for (const table of tables.values()) {
    const schema = schemas[table.name]!
    table.columns = Object.entries(schema.fields).map(([name, spec]) => columnOf(table, tables, name, spec))
    table.byName = new Map(table.columns.map((column) => [column.name, column]))
    if (schema.key === undefined) continue
    table.key = table.byName.get(schema.key)
    if (!table.key) throw new Error(`${table.name} has no field "${schema.key}" for its key`)
    table.linkedBy = table.key.sql
  }
  return tables
})
