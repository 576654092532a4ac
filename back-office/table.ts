import { createHash } from "node:crypto"
import { type Json, text } from "./json"

export type Row = Json & { _id: string }

/** How big a company is. */
export type Size = { clients: number; products: number }
/** What a table holds at first: its rows, or for a long one how many there are and how row number `index` is made. */
export type Seed = Row[] | { count: (size: Size) => number; make: (index: number) => Json }

/** When the seeded rows were last changed. */
export const SEEDED_AT = "2025-01-01T08:00:00.000Z"

const prefixes = new Map<string, string>()
const prefixOf = (table: string) => {
  const known = prefixes.get(table) ?? createHash("sha1").update(table).digest("hex").slice(0, 8)
  prefixes.set(table, known)
  return known
}

/** The 24 hexadecimal digits that name row number `index` of a table, the same in every run and every company. */
export const objectId = (table: string, index: number) =>
  prefixOf(table) + index.toString(16).padStart(16, "0")

const complete = (table: string, index: number, row: Json): Row => ({
  _id: objectId(table, index),
  disabled: false,
  createdAt: SEEDED_AT,
  updatedAt: SEEDED_AT,
  ...row,
})

/** Makes the rows of a short table, so that other rows can refer to them. */
export const rows = (table: string, contents: Json[]) =>
  contents.map((row, index) => complete(table, index, row))

/**
 * One kind of record of a company. A seeded row is made when it is asked for and forgotten again; only changed rows
 * are kept. So a company of 50,000 clients starts at once. Change a row with `put`, never in place.
 */
export class Table {
  private readonly changed = new Map<number, Row>()
  private readonly removed = new Set<number>()
  private readonly listeners = new Set<(row: Row, isNew: boolean) => void>()
  private length = 0
  private lastAnswer: { question: string; rows: Row[] } | undefined

  constructor(
    readonly name: string,
    private readonly seed: Seed,
  ) {}

  /** Back to the seeded rows. Listeners stay. */
  reset(size: Size) {
    this.lastAnswer = undefined
    this.changed.clear()
    this.removed.clear()
    this.length = Array.isArray(this.seed) ? this.seed.length : this.seed.count(size)
  }

  get size() {
    return this.length - this.removed.size
  }

  find(id: unknown) {
    const index = this.indexOf(text(id))
    return index < 0 ? undefined : this.at(index)
  }

  /** All rows, or those from place `start` up to `end`. */
  slice(start = 0, end = Number.POSITIVE_INFINITY): Row[] {
    const found: Row[] = []
    for (let index = 0, place = 0; index < this.length && place < end; index++) {
      if (!this.removed.has(index) && place++ >= start) found.push(this.at(index))
    }
    return found
  }

  filter(test: (row: Row) => boolean) {
    return this.slice().filter(test)
  }

  /** Answers the same question again without searching, until a row changes. */
  remembered(question: string, find: () => Row[]) {
    if (this.lastAnswer?.question !== question) this.lastAnswer = { question, rows: find() }
    return this.lastAnswer.rows
  }

  /** The rows changed at a time or later. An old mark gives all. */
  since(time: number) {
    const isChanged = (row: Row) => Date.parse(text(row.updatedAt)) >= time
    return time <= Date.parse(SEEDED_AT) ? this.slice() : [...this.changed.values()].filter(isChanged)
  }

  /** Changes the row that `_id` names, or adds one. */
  put(values: Json): Row {
    const known = this.indexOf(text(values._id))
    const index = known < 0 ? this.length++ : known
    const before = known < 0 ? complete(this.name, index, { createdAt: now() }) : this.at(index)
    const row = { ...before, ...values, _id: before._id, updatedAt: now() }
    this.changed.set(index, row)
    this.lastAnswer = undefined
    for (const tell of this.listeners) tell(row, known < 0)
    return row
  }

  remove(id: unknown) {
    const index = this.indexOf(text(id))
    if (index < 0) return false
    this.changed.delete(index)
    this.removed.add(index)
    this.lastAnswer = undefined
    return true
  }

  /** Calls `tell` for each change, until the function that this answers is called. */
  listen(tell: (row: Row, isNew: boolean) => void) {
    this.listeners.add(tell)
    return () => this.listeners.delete(tell)
  }

  private at(index: number): Row {
    const seeded = () =>
      Array.isArray(this.seed) ? this.seed[index]! : complete(this.name, index, this.seed.make(index))
    return this.changed.get(index) ?? seeded()
  }

  private indexOf(id: string) {
    const index = Number.parseInt(id.slice(8), 16)
    const isPresent = index < this.length && !this.removed.has(index) && objectId(this.name, index) === id
    return isPresent ? index : -1
  }
}

const now = () => new Date().toISOString()
