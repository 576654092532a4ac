/*
 * Represents the result of a query as a lazy, array-like list that holds only a description of its
 * records: a condition, its values, an order and a limit. Filtering and sorting derive a new
 * description and wrap it in a new list, leaving the old one as it was. Each access goes to the
 * in-memory search if that can answer, or else to SQL, and the rows found become records in the
 * store. So a list reflects the table at the time of each access, while an iteration fixes its row
 * numbers at the start.
 */
import type { SqlValue } from "../../platform/sql/types"
import { compileQuery } from "./query-compiler"
import { fieldOf, plainCopy, type Selection } from "./records"
import type { Store } from "./store"
import { ROW, type Table } from "./tables"
import type { TextSearch } from "./text-search"
import type { QueryArguments, RecordList } from "./types"

/** The records of a table that belong to a list, and their order. */
export type Matching = {
  /**
   * The table has the alias "t" here and in `order`.
   */
  where: string
  /**
   * One value for each "?" in `where`, in the same order.
   */
  values: SqlValue[]
  order: string
  /**
   * A negative number means no limit.
   */
  limit: number
  /** Finds the same records in memory, which is quicker. */
  search?: TextSearch
}

/**
 * `narrowed` recognises the whole table by this very object, not by its contents, so it must be
 * passed on itself and not as a copy.
 */
export const everything: Matching = { where: "TRUE", values: [], order: `t.${ROW}`, limit: -1 }

/**
 * Numbers the matching records within each group of equal fields and keeps number 1. With rows 1
 * and 2 holding "a" and row 3 holding "b", in row order, 1 and 3 remain. The condition is used
 * once, inside, so the bound values still fit.
 */
const firstOfEach = (table: Table, fields: string, where: string, order: string) =>
  `t.${ROW} IN (SELECT found FROM (
    SELECT t.${ROW} AS found, row_number() OVER (PARTITION BY ${fields} ORDER BY ${order}) AS place
    FROM ${table.sql} t WHERE ${where}) WHERE place = 1)`

/** Narrows a list to the records that also match a further query. */
export const narrowed = (
  selection: Selection,
  list: Matching,
  text: string,
  given: QueryArguments,
): Matching => {
  const { table } = selection
  const query = compileQuery(table, text)
  const { search } = query
  // A limited list must be cut before the further condition applies. Otherwise filtering the first
  // 10 records would give the first 10 matches of the whole table.
  const before =
    list.limit < 0
      ? list.where
      : `t.${ROW} IN (SELECT t.${ROW} FROM ${table.sql} t WHERE ${list.where} ORDER BY ${list.order} LIMIT ${list.limit})`
  // The row number settles ties, so that pages read separately fit together.
  const order = query.order ? `${query.order}t.${ROW}` : list.order
  const where = list === everything ? query.where : `${before} AND ${query.where}`
  const bound = (bindings: typeof query.bindings) => bindings.map((binding) => binding(given))
  // The search knows only the conditions of this query, not those of the list before it, so it can
  // stand in only when the list is the whole table.
  const searched = list === everything ? search?.textOf(given) : undefined
  return {
    where: query.distinct ? firstOfEach(table, query.distinct, where, order) : where,
    values: [...list.values, ...bound(query.bindings)],
    order,
    limit: query.limit ? Number(query.limit(given)) : -1,
    search:
      search && searched
        ? {
            text: searched,
            inFirstOnly: search.inFirstOnly,
            where: search.others.where,
            values: bound(search.others.bindings),
            order,
          }
        : undefined,
  }
}

/** How many records an iteration reads at once. */
const pageSize = 200

class StoredList<Item> {
  constructor(
    private readonly store: Store,
    private readonly selection: Selection,
    private readonly matching: Matching,
  ) {}

  /** The row numbers, if the search in memory can answer the query. */
  private get found() {
    const { search, limit } = this.matching
    const rows = search && this.store.searches.find(this.selection.table, search)
    return limit < 0 ? rows : rows?.slice(0, limit)
  }

  get length() {
    if (this.found) return this.found.length
    const { where, values, limit } = this.matching
    // A limit in the statement would apply to the single row with the count, so it is applied
    // afterwards: 50 matches with a limit of 10 give 10.
    const [row] = this.store.sql.all(
      `SELECT count(*) FROM ${this.selection.table.sql} t WHERE ${where}`,
      values,
    )
    const count = Number(row?.[0])
    return limit < 0 ? count : Math.min(count, limit)
  }

  at(index: number): Item | undefined {
    // With 3 records, -1 becomes 2; in an empty list it stays negative and gives undefined.
    const position = index < 0 ? this.length + index : index
    return position < 0 ? undefined : this.read(position, 1)[0]
  }

  slice(start = 0, end = Number.POSITIVE_INFINITY): Item[] {
    // The records are counted only if a negative position needs it. With 10 records, slice(2, -1)
    // reads 7 from position 2, and slice(-3) reads from 7 to the end.
    const length = start < 0 || end < 0 ? this.length : 0
    const from = start < 0 ? Math.max(0, length + start) : start
    const to = end < 0 ? length + end : end
    return this.read(from, to - from)
  }

  /** An iteration covers the records that the list held at its start, whatever is written meanwhile. */
  *[Symbol.iterator](): Generator<Item> {
    const first = this.read(0, pageSize)
    // The remaining row numbers are read before the first record is handed out, so writes in the
    // loop can't shift them. Of 450 records, 200 are read at once, then 200 and 50 by number.
    const rest = first.length < pageSize ? [] : this.numbersFrom(pageSize)
    yield* first
    for (let start = 0; start < rest.length; start += pageSize)
      yield* this.pick(rest.slice(start, start + pageSize))
  }

  map<Result>(work: (item: Item, index: number) => Result) {
    return Array.from(this, work)
  }

  forEach(work: (item: Item, index: number) => void) {
    let index = 0
    for (const item of this) work(item, index++)
  }

  find(test: (item: Item) => boolean) {
    for (const item of this) if (test(item)) return item
    return undefined
  }

  sorted(field: string, descending = false) {
    const { sql } = fieldOf(this.selection.table, field)
    // Sorting a limited list must keep its records and not choose others, so the limit first moves
    // into the condition.
    const matching = this.matching.limit < 0 ? this.matching : narrowed(this.selection, this.matching, "", [])
    const order = `t.${sql}${descending ? " DESC" : ""}, t.${ROW}`
    // The search returns rows in its own order, which has to change along with the SQL.
    const search = matching.search && { ...matching.search, order }
    return listOf<Item>(this.store, this.selection, { ...matching, order, search })
  }

  filtered(query: string, ...given: QueryArguments) {
    const matching = narrowed(this.selection, this.matching, query, given)
    return listOf<Item>(this.store, this.selection, matching)
  }

  toArray() {
    return this.map(plainCopy)
  }

  toJSON() {
    return this.toArray()
  }

  private read(offset: number, count: number) {
    // This also stops a negative count, as from slice(5, 3), which SQLite would take as no limit.
    if (!(count > 0)) return []
    if (this.found) return this.pick(this.found.slice(offset, offset + count))
    return this.make(this.rows(this.selection.sql, offset, count))
  }

  private numbersFrom(offset: number) {
    if (this.found) return this.found.slice(offset)
    return this.rows(`SELECT t.${ROW} FROM ${this.selection.table.sql} t`, offset).map(([row]) => Number(row))
  }

  /** The records of these rows, in this order, as far as they are still there. */
  private pick(numbers: Iterable<number>) {
    const wanted = [...numbers]
    const isWanted = `WHERE ${ROW} IN (SELECT value FROM json_each(?))`
    const rows = this.store.sql.all(`${this.selection.sql} ${isWanted}`, [JSON.stringify(wanted)])
    // SQL returns the rows in no promised order, so they are put back by number. This needs the
    // row number as the first column of the selection.
    const byNumber = new Map(rows.map((row) => [row[0], row]))
    return this.make(
      wanted.flatMap((number) => {
        const row = byNumber.get(number)
        return row ? [row] : []
      }),
    )
  }

  private rows(select: string, offset: number, count = Number.POSITIVE_INFINITY) {
    const { where, values, order, limit } = this.matching
    // With a limit of 10, a read from offset 7 gets at most 3 rows, and one from offset 12 gets
    // none.
    const available = limit < 0 ? count : Math.max(0, Math.min(count, limit - offset))
    return this.store.sql.all(`${select} WHERE ${where} ORDER BY ${order} LIMIT ? OFFSET ?`, [
      ...values,
      Number.isFinite(available) ? available : -1,
      offset,
    ])
  }

  private make(rows: SqlValue[][]) {
    // The caller that made the list knows its schema, and has set `Item` to match.
    return this.store.records.make(this.selection, rows) as Item[]
  }
}

/**
 * Index names arrive as strings, so "0" leads to at(0). Other names and symbols, such as the
 * iterator, reach the list itself.
 */
const byIndex: ProxyHandler<StoredList<unknown>> = {
  get: (list, name) =>
    typeof name === "string" && /^\d/.test(name) ? list.at(Number(name)) : Reflect.get(list, name),
}

/** A list that reads records only when they are accessed. */
export const listOf = <Item>(store: Store, selection: Selection, matching: Matching) =>
  // A class can't define access by index: the proxy adds it.
  new Proxy(new StoredList<Item>(store, selection, matching), byIndex) as unknown as RecordList<Item>
