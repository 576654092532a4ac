import { madeOnce } from "../../platform/sql/made-once"
import type { SqlDatabase, SqlValue } from "../../platform/sql/types"
import { type Column, ROW, type Table } from "./tables"
import { readList } from "./values"

export type StoredRecord = Record<string, unknown>

/** The columns that are read of a table: all of them, or those that were asked for. */
export type Selection = { table: Table; columns: Column[]; sql: string }

export const selectionOf = (table: Table, fields?: readonly string[]): Selection => {
  const columns = fields?.map((name) => fieldOf(table, name)) ?? table.columns
  return {
    table,
    columns,
    sql: `SELECT ${[ROW, ...columns.map(({ sql }) => sql)].join(", ")} FROM ${table.sql} t`,
  }
}

export const fieldOf = (table: Table, name: string) => {
  const column = table.byName.get(name)
  if (!column) throw new Error(`${table.name} has no field "${name}"`)
  return column
}

/** What is known of a record that was handed out, so that a link to it needs no writing. */
export type Origin = {
  table: Table
  /** The row's number, then the columns of the table. */
  row: SqlValue[]
  /** What others hold who link to it. */
  link: SqlValue
  /** The names of the links that were looked at, or set, since. */
  touched: Set<string> | undefined
  deletions: number
}

/** Makes records of rows. */
export class Records {
  private readonly origins = new WeakMap<object, Origin>()
  /** Rises with every deletion: a record handed out before may be gone. */
  deletions = 0

  constructor(private readonly sql: SqlDatabase) {}

  readonly allOf = madeOnce((table: Table) => selectionOf(table))

  originOf(record: object) {
    return this.origins.get(record)
  }

  one(table: Table, link: SqlValue): StoredRecord | undefined {
    const selection = this.allOf(table)
    const [row] = this.sql.all(`${selection.sql} WHERE ${table.linkedBy} = ?`, [link])
    return row && this.make(selection, row)
  }

  /** In the order of the links. One to a deleted record leaves no trace. */
  private many(table: Table, links: SqlValue): StoredRecord[] {
    const selection = this.allOf(table)
    const rows = this.sql.all(
      `${selection.sql} WHERE ${table.linkedBy} IN (SELECT value FROM json_each(?))`,
      [links],
    )
    const linkedAt = table.key ? table.columns.indexOf(table.key) + 1 : 0
    const found = new Map(rows.map((row) => [row[linkedAt], this.make(selection, row)]))
    return readList(links).flatMap((link): StoredRecord[] => {
      const record = found.get(link as SqlValue)
      return record ? [record] : []
    })
  }

  /** A plain object with every field. What it links is read when it is first looked at. */
  make({ table, columns }: Selection, row: SqlValue[]): StoredRecord {
    const record: StoredRecord = {}
    const origin: Origin = { table, row, link: row[0]!, touched: undefined, deletions: this.deletions }
    for (let index = 0; index < columns.length; index++) {
      const column = columns[index]!
      const value = row[index + 1]!
      if (column === table.key) origin.link = value
      if (column.kind === "value") record[column.name] = column.read(value)
      else if (value === null) record[column.name] = column.isList ? [] : null
      else this.defineLink(record, column, value, origin)
    }
    if (columns === table.columns) this.origins.set(record, origin)
    return record
  }

  private defineLink(
    record: StoredRecord,
    column: Column & { kind: "link" },
    links: SqlValue,
    origin: Origin,
  ) {
    const { name, target, isList } = column
    let linked: unknown
    const set = (value: unknown) => {
      linked = value
      origin.touched = (origin.touched ?? new Set()).add(name)
    }
    const get = () => {
      if (!origin.touched?.has(name))
        set(isList ? this.many(target, links) : (this.one(target, links) ?? null))
      return linked
    }
    Object.defineProperty(record, name, { enumerable: true, configurable: true, get, set })
  }
}

/** A copy down to the last link, which later writes don't change. */
export const plainCopy = <Value>(value: Value): Value => {
  if (typeof value !== "object" || value === null || value instanceof Date) return value
  const copy = Array.isArray(value)
    ? value.map(plainCopy)
    : Object.fromEntries(Object.entries(value).map(([name, item]) => [name, plainCopy(item)]))
  // It has the same fields with the same values.
  return copy as Value
}
