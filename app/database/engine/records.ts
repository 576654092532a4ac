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

  one(table: Table, link: SqlValue) {
    return this.linked(table, [link]).get(link)
  }

  /** Plain objects with every field. What they link is read when it is first looked at. */
  make({ table, columns }: Selection, rows: SqlValue[][]): StoredRecord[] {
    // Whoever looks at what one record links looks at it in the next one, too: it is read once for all of them.
    const linked = madeOnce((index: number) => {
      const { target, isList } = columns[index] as Column & { kind: "link" }
      const links = rows.flatMap((row) => (isList ? readLinks(row[index + 1]) : (row[index + 1] ?? [])))
      return this.linked(target, [...new Set(links)])
    })

    return rows.map((row) => {
      const record: StoredRecord = {}
      const origin: Origin = { table, row, link: row[0]!, touched: undefined, deletions: this.deletions }
      for (let index = 0; index < columns.length; index++) {
        const column = columns[index]!
        const value = row[index + 1]!
        if (column === table.key) origin.link = value
        if (column.kind === "value") record[column.name] = column.read(value)
        else if (value === null) record[column.name] = column.isList ? [] : null
        else defineLink(record, column, value, origin, () => linked(index))
      }
      if (columns === table.columns) this.origins.set(record, origin)
      return record
    })
  }

  /** The records behind the links, as far as they are still there. */
  private linked(table: Table, links: SqlValue[]) {
    const selection = this.allOf(table)
    const [only] = links
    const rows =
      links.length === 1
        ? this.sql.all(`${selection.sql} WHERE ${table.linkedBy} = ?`, [only!])
        : this.sql.all(`${selection.sql} WHERE ${table.linkedBy} IN (SELECT value FROM json_each(?))`, [
            JSON.stringify(links),
          ])
    const linkedAt = table.key ? table.columns.indexOf(table.key) + 1 : 0
    return new Map(
      this.make(selection, rows).map((record, index) => [rows[index]?.[linkedAt] ?? null, record]),
    )
  }
}

/** Keys, or row numbers. */
const readLinks = (list: SqlValue | undefined) => readList(list ?? null) as SqlValue[]

const defineLink = (
  record: StoredRecord,
  { name, isList }: Column,
  links: SqlValue,
  origin: Origin,
  linked: () => ReadonlyMap<SqlValue, StoredRecord>,
) => {
  let value: unknown
  const set = (next: unknown) => {
    value = next
    origin.touched = (origin.touched ?? new Set()).add(name)
  }
  const get = () => {
    if (origin.touched?.has(name)) return value
    const found = linked()
    // A link to a deleted record leaves no trace.
    set(isList ? readLinks(links).flatMap((link) => found.get(link) ?? []) : (found.get(links) ?? null))
    return value
  }
  Object.defineProperty(record, name, { enumerable: true, configurable: true, get, set })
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
