import { type Answer, type Call, refuse } from "./call"
import { idOf, items, type Json, record, text } from "./json"
import type { Row, Table } from "./table"
import type { Tables } from "./world"

type Name = keyof Tables
type ListOptions = {
  /** What a query key means, where it isn't simply a field: another field's name, or a test. */
  where?: Record<string, string | ((row: Row, values: string[], call: Call) => boolean)>
  /** Latest first, by this field. */
  newest?: string
  /** How a row is sent. */
  shape?: (row: Row, call: Call) => Json
  /** Filters by every query key, also one that is no field. Elsewhere those are ignored: phones send many. */
  isExact?: boolean
}

/** A table in pages. Every query key that names a field filters by it: `disabled=false`, `assigned_to=["id"]`. */
export const list =
  (name: Name, { where = {}, newest, shape = (row) => row, isExact }: ListOptions = {}): Answer =>
  (call) => {
    const table = call.world.tables[name]
    const keys = [...call.url.searchParams.keys()]
      .map((key) => key.replace("[]", ""))
      .filter((key) => key in where || (!paging.has(key) && (isExact || isField(table, key))))
    const tests = keys.map((key) => {
      const values = valuesOf(call.url.searchParams, key)
      const meaning = where[key] ?? key
      return (row: Row) =>
        typeof meaning === "string" ? holds(row, meaning, values) : meaning(row, values, call)
    })
    const orders = call.url.searchParams.getAll("sortBy[]").map((order) => record(JSON.parse(order)))
    const mark = Number(call.query.from_updatedAt) || 0
    const size = Number(call.query.per_page) || 20
    const page = Math.max(Number(call.query.page) || 1, 1)
    const [from, to] = [(page - 1) * size, page * size]

    // Without a filter only the rows of this page are made: a phone pulls 50,000 clients page by page.
    const isWhole = !tests.length && !mark && !newest && !orders.length
    const find = () => {
      const found = table.since(mark).filter((row) => tests.every((test) => test(row)))
      if (newest) return found.sort((one, other) => Number(other[newest]) - Number(one[newest]))
      return orders.length ? found.sort((one, other) => compared(one, other, orders)) : found
    }
    // Remembered for the next page. A test function can read other tables, whose changes `remembered` doesn't
    // see.
    const isRepeatable = keys.every((key) => typeof where[key] !== "function")
    const question = JSON.stringify([
      mark,
      orders,
      keys.map((key) => [key, valuesOf(call.url.searchParams, key)]),
    ])
    const found = isWhole ? [] : isRepeatable ? table.remembered(question, find) : find()
    const total = isWhole ? table.size : found.length
    return pageOf(call, isWhole ? table.slice(from, to) : found.slice(from, to), { total, page, size, shape })
  }

/** Computed rows in the form of a list. */
export const whole = (rows: Json[]) => ({
  data: rows,
  next_page_url: null,
  current_count: rows.length,
  total_result: rows.length,
  total_pages: 1,
  current_page: 1,
})

/** The row that `:id` names. */
export const one =
  (name: Name, shape: ListOptions["shape"] = (row) => row): Answer =>
  (call) =>
    shape(rowOf(call, name), call)

/** Stores the body as a new row, with its creator. */
export const create =
  (name: Name, more: (call: Call) => Json = () => ({})): Answer =>
  (call) => {
    const { _id, ...values } = call.body
    return call.world.tables[name].put({ creator: caller(call), ...values, ...more(call) })
  }

/** Updates the row that `:id` names with the fields of the body. */
export const update =
  (name: Name, more: (call: Call) => Json = () => ({})): Answer =>
  (call) =>
    call.world.tables[name].put({ ...call.body, ...more(call), _id: rowOf(call, name)._id })

/** Stores nothing. The call is only listed among those received. */
export const accept: Answer = () => ({})

export const rowOf = (call: Call, name: Name) => {
  const row = call.world.tables[name].find(call.params.id)
  if (!row) throw refuse(`Not found: ${call.params.id}`, 404)
  return row
}

/** The representative or admin who calls, as records name them. */
export const caller = ({ world, account, ticket }: Call) => {
  const isAdmin = ticket?.role === "admin"
  const { name } = record(world.tables[isAdmin ? "admins" : "reps"].find(account))
  return { _id: account, type: isAdmin ? "admin" : "rep", name: text(name) }
}

const paging = new Set(["page", "per_page", "from_updatedAt", "updatedAt"])
const isField = (table: Table, key: string) => key.split(".")[0]! in (table.slice(0, 1)[0] ?? {})

/** Phones send lists as `a=1,2`, `a[]=1&a[]=2` and `a=["1","2"]`. */
const valuesOf = (query: URLSearchParams, key: string) =>
  [...query.getAll(key), ...query.getAll(`${key}[]`)].flatMap((value) =>
    value.startsWith("[") ? items(JSON.parse(value)).map(text) : value.split(","),
  )

const holds = (row: Row, path: string, values: string[]) => {
  const value = path.split(".").reduce<unknown>((part, key) => record(part)[key], row)
  const held = Array.isArray(value) ? value : [value ?? false]
  return held.some((item) => values.includes(idOf(item)))
}

/** Compares by the first of the `orders` in which the two rows differ. */
const compared = (one: Row, other: Row, orders: Json[]) => {
  for (const { field, type } of orders) {
    const [first, second] = [one, other].map((row) => row[text(field)] ?? 0)
    if (first !== second) return first! < second! === (type === "desc") ? 1 : -1
  }
  return 0
}

type Page = { total: number; page: number; size: number; shape: NonNullable<ListOptions["shape"]> }
const pageOf = (call: Call, rows: Row[], { total, page, size, shape }: Page) => {
  const next = new URL(call.url)
  next.searchParams.set("page", String(page + 1))
  return {
    data: rows.map((row) => shape(row, call)),
    next_page_url: page * size < total ? next.href : null,
    current_count: rows.length,
    total_result: total,
    total_pages: Math.ceil(total / size),
    current_page: page,
  }
}
