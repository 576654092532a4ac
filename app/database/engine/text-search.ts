import type { SqlDatabase, SqlValue } from "../../platform/sql/types"
import { searchedTexts } from "./indexes"
import type { CountingDatabase } from "./store"
import { quoted, ROW, type Table } from "./tables"

export type TextSearch = {
  text: string
  /** Whether to search only the first of the fields. */
  inFirstOnly: boolean
  /** What else the records must match, and their order. */
  where: string
  values: readonly SqlValue[]
  order: string
}

/** The texts of neighbouring records, joined to one long text that can be searched fast. */
type Chunk = { rows: Int32Array; text: string; ends: number[] }
const chunkSize = 1000
const betweenFields = "\u001f"
const betweenRecords = "\u001e"

/** A field can contain the invisible separators itself: replace them by spaces. */
const without = (separator: string, text: string) => `replace(${text}, ${separator}, ' ')`
export const hasSeparator = (text: string) => text.includes(betweenFields) || text.includes(betweenRecords)

/** Where each record's text ends. */
const endsOf = (text: string) => {
  const ends: number[] = []
  for (let at = text.indexOf(betweenRecords); at >= 0; at = text.indexOf(betweenRecords, at + 1))
    ends.push(at)
  return [...ends, text.length]
}

const numbers = (list: SqlValue | undefined) => Int32Array.from(list ? String(list).split(",") : [], Number)

const mark = (
  { rows, text, ends }: Chunk,
  { text: wanted, inFirstOnly }: TextSearch,
  isFound: Uint8Array,
) => {
  let record = 0
  for (let at = text.indexOf(wanted); at >= 0; at = text.indexOf(wanted, ends[record])) {
    while (ends[record]! < at) record++
    const start = record === 0 ? 0 : ends[record - 1]! + 1
    if (!inFirstOnly || at < text.indexOf(betweenFields, start)) isFound[rows[record]!] = 1
  }
}

/** Does the same as `filter` in a tenth of the time. */
const chosen = (rows: Int32Array, isFound: Uint8Array) => {
  const found = new Int32Array(rows.length)
  let count = 0
  for (let index = 0; index < rows.length; index++) {
    const row = rows[index]!
    found[count] = row
    // A record without searched texts can have a row number beyond the end of `isFound`.
    count += isFound[row] ?? 0
  }
  return found.subarray(0, count)
}

/** Caches the last answer, in case the same question comes again before the next write. */
const lastAnswer = <Answer>() => {
  let last: { question: string; answer: Answer } | undefined
  return (question: string, answer: () => Answer) => {
    if (last?.question !== question) last = { question, answer: answer() }
    return last.answer
  }
}

/** How many chunks are read without a pause: few enough not to block the screen. */
const chunksAtOnce = 3

/** The searched texts of one table. They are read at the first search. */
class TableTexts {
  private readonly chunks = new Map<number, Chunk>()
  /** The first row numbers of the chunks that are still to be read. */
  private unread: number[] = []
  /** The keys of the records written since the texts were read; undefined if the texts must be read anew. */
  private changed: Set<SqlValue> | undefined
  private readonly candidates = lastAnswer<Int32Array>()
  private readonly found = lastAnswer<Int32Array>()

  constructor(
    private readonly sql: SqlDatabase,
    private readonly table: Table,
  ) {}

  note(key: SqlValue) {
    // After so many changes, it is faster to read all texts again.
    if (this.changed && this.changed.size > 10 * chunkSize) this.forget()
    else this.changed?.add(key)
  }

  forget() {
    this.changed = undefined
    this.unread = []
  }

  /** Returns undefined while the texts of a large table are still being read. */
  find(search: TextSearch, writes: number): Int32Array | undefined {
    this.refresh()
    if (this.unread.length > 0) return undefined
    const { text, inFirstOnly, ...others } = search
    const question = `${writes} ${JSON.stringify(others)}`
    return this.found(`${inFirstOnly} ${text} ${question}`, () => {
      const candidates = this.candidates(question, () => this.matching(others))
      const isFound = new Uint8Array(chunkSize + Math.max(0, ...this.chunks.keys()))
      for (const chunk of this.chunks.values()) mark(chunk, search, isFound)
      return chosen(candidates, isFound)
    })
  }

  /**
   * The rows come as one text, which a phone returns far faster than many rows. The "+" stops SQLite from
   * reading whole records in their order: sorting the entries of a small index is faster.
   */
  private matching({ where, values, order }: Pick<TextSearch, "where" | "values" | "order">) {
    const rows = `SELECT t.${ROW} AS found FROM ${this.table.sql} t WHERE ${where} ORDER BY +${order}`
    const [answer] = this.sql.all(`SELECT group_concat(found) FROM (${rows})`, values)
    return numbers(answer?.[0])
  }

  /** After a change, only the chunks with changed records are read again. */
  private refresh() {
    const { sql, linkedBy } = this.table
    if (!this.changed) {
      this.chunks.clear()
      const [last] = this.sql.all(`SELECT max(${ROW}) FROM ${sql}`)
      const count = Math.ceil((Number(last?.[0]) + 1) / chunkSize)
      this.unread = Array.from({ length: count }, (_, place) => place * chunkSize)
      this.readOn()
    } else if (this.changed.size > 0 && this.unread.length === 0) {
      const starts = `SELECT DISTINCT ${ROW} / ${chunkSize} * ${chunkSize} FROM ${sql}
        WHERE ${linkedBy} IN (SELECT value FROM json_each(?))`
      for (const [start] of this.sql.all(starts, [JSON.stringify([...this.changed])]))
        this.read(Number(start))
    } else return
    this.changed = new Set()
  }

  private readonly readOn = () => {
    for (const start of this.unread.splice(0, chunksAtOnce)) this.read(start)
    if (this.unread.length > 0) setTimeout(this.readOn)
  }

  private read(start: number) {
    const [first = "", ...others] = (searchedTexts[this.table.name] ?? []).map(quoted)
    // The phone's SQLite leaves out empty fields in `concat_ws`. The first field always gets its separator,
    // so that its end is known.
    const fields = `${without("char(31)", `ifnull(${first}, '')`)} || char(31) || concat_ws(char(31), ${others})`
    const texts = without("char(30)", fields)
    const [found] = this.sql.all(
      `SELECT group_concat(${ROW}), group_concat(${texts}, char(30)) FROM ${this.table.sql}
        WHERE ${ROW} >= ? AND ${ROW} < ?`,
      [start, start + chunkSize],
    )
    const text = String(found?.[1] ?? "").toLowerCase()
    this.chunks.set(start, { rows: numbers(found?.[0]), text, ends: endsOf(text) })
  }
}

/**
 * Finds records by a part of their texts, fast enough for each keystroke. Every write to these texts must be
 * reported with `changed`. Where `find` returns undefined, the caller searches with SQL.
 */
export class TextSearches {
  private readonly tables = new Map<Table, TableTexts>()

  constructor(private readonly sql: CountingDatabase) {}

  /** The numbers of the matching rows, in their order. */
  find(table: Table, search: TextSearch) {
    const texts = this.tables.get(table) ?? new TableTexts(this.sql, table)
    this.tables.set(table, texts)
    return texts.find(search, this.sql.writes)
  }

  /** The searched texts of the record with this key may have changed; without a key, those of any record. */
  changed(table: Table, key?: SqlValue) {
    if (key === undefined) this.tables.get(table)?.forget()
    else this.tables.get(table)?.note(key)
  }

  /** After a rollback, texts that were read during the transaction may be wrong. */
  forget() {
    for (const texts of this.tables.values()) texts.forget()
  }
}
