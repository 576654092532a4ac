import type { SqlDatabase, SqlValue } from "../../platform/sql/types"
import { ChangeLog } from "./change-log"
import { isSearched } from "./indexes"
import { everything, listOf, narrowed } from "./record-list"
import { type Selection, selectionOf } from "./records"
import { type Store, storeOf } from "./store"
import { prepareSchema } from "./stored-schema"
import { holdsText, type Schemas, type Table, type Tables, tablesOf } from "./tables"
import type { Changes, Database, QueryArguments, RecordList, RecordOf, SchemaName, ValuesOf } from "./types"
import { Writer } from "./writer"

type Options = {
  schemas: Schemas
  version: number
  /** Runs during the opening of a file of an older version. */
  migrate?: (fromVersion: number, database: Database) => void
  /** Called when a listener fails: the failure would show nowhere else. */
  reportError?: (error: unknown) => void
}

class LocalDatabase implements Database {
  isClosed = false
  isReceiving = false
  private depth = 0
  private readonly sql: SqlDatabase
  private readonly tables: Tables
  private readonly store: Store
  private readonly log: ChangeLog
  private readonly writer: Writer

  constructor(file: SqlDatabase, { schemas, version, migrate, reportError = () => {} }: Options) {
    this.tables = tablesOf(schemas)
    this.store = storeOf(file)
    this.sql = this.store.sql
    this.log = new ChangeLog(reportError)
    this.writer = new Writer(this.store, this.log)
    prepareSchema(file, this.tables, { schemas, version }, (fromVersion) => migrate?.(fromVersion, this))
    file.onUndone?.(() => {
      this.forgetRead()
      this.log.tellUndone()
    })
  }

  get<Name extends SchemaName>(schema: Name, key: string) {
    const table = this.table(schema)
    // Keys often come from received records, whose values can be anything.
    const link = table.key?.kind === "value" ? table.key.writeCompared(key ?? null) : key
    // The table is made from the schema of that name, so its records have that schema's fields.
    return this.store.records.one(table, link) as RecordOf<Name> | undefined
  }

  list<Name extends SchemaName>(
    schema: Name,
    query = "",
    ...args: QueryArguments
  ): RecordList<RecordOf<Name>> {
    return this.matching(this.store.records.allOf(this.table(schema)), query, args)
  }

  select<Name extends SchemaName, Field extends keyof RecordOf<Name> & string>(
    schema: Name,
    fields: readonly Field[],
    query = "",
    ...args: QueryArguments
  ): RecordList<Pick<RecordOf<Name>, Field>> {
    return this.matching(selectionOf(this.table(schema), fields), query, args)
  }

  textsWith(part: string, schemas?: readonly string[]) {
    const tables = schemas?.map((schema) => this.table(schema)) ?? this.tables.all()
    return tables.flatMap(({ sql, columns }) => {
      const texts = columns.filter(holdsText).map((column) => column.sql)
      if (texts.length === 0) return []
      const holding = texts.map((text) => `instr(${text}, ?)`).join(" OR ")
      const rows = this.sql.all(
        `SELECT concat_ws(char(10), ${texts}) FROM ${sql} WHERE ${holding}`,
        texts.map(() => part),
      )
      return rows.map(([text]) => String(text))
    })
  }

  write<Result>(work: () => Result): Result {
    return this.changing(() =>
      this.sql.transaction(() => {
        const result = work()
        if (result instanceof Promise)
          throw new Error("A transaction can't wait: its work must be done on return")
        return result
      }),
    )
  }

  writeReceived<Result>(work: () => Result): Result {
    if (this.depth > 0) return this.write(work)
    this.sql.waitForDisk?.(false)
    this.isReceiving = true
    try {
      return this.write(work)
    } finally {
      this.isReceiving = false
      this.sql.waitForDisk?.(true)
    }
  }

  save<Name extends SchemaName>(schema: Name, values: ValuesOf<Name>) {
    const table = this.table(schema)
    const save = () => this.writer.saveAll(table, [values])
    // Without links it is one statement, which SQLite runs completely or not at all.
    const hasLinks = table.columns.some(({ kind, name }) => kind === "link" && name in values)
    if (hasLinks) this.write(save)
    else this.changing(save)
  }

  saveAll<Name extends SchemaName>(schema: Name, values: Iterable<ValuesOf<Name>>) {
    const table = this.table(schema)
    this.write(() => this.writer.saveAll(table, values))
  }

  updateAll<Name extends SchemaName>(
    schema: Name,
    values: ValuesOf<Name>,
    query = "",
    ...args: QueryArguments
  ) {
    const table = this.table(schema)
    const given: Readonly<Record<string, unknown>> = values
    const columns = table.columns.filter(({ name }) => given[name] !== undefined)
    if (columns.length === 0) return
    const { where, values: bound } = this.condition(table, query, args)
    if (table.key && columns.some(({ kind }) => kind === "link")) {
      // Linked records without a key belong to a single record, so each record gets its own copies.
      const { name } = table.key
      const records = this.keys(table, where, bound).map((key) => ({ ...values, [name]: key }))
      return this.write(() => this.writer.saveAll(table, records))
    }
    this.changing(() => {
      this.note(table, where, bound, "modification")
      const changes = columns.map((column) => {
        if (column.kind === "value") return column.write(given[column.name])
        throw new Error(`${table.name}.${column.name} can't be set on many records at once`)
      })
      const assignments = columns.map(({ sql }) => `${sql} = ?`)
      this.sql.run(`UPDATE ${table.sql} AS t SET ${assignments} WHERE ${where}`, [...changes, ...bound])
      if (isSearched(table, columns)) this.store.searches.changed(table)
    })
  }

  delete(schema: SchemaName, key: string) {
    const table = this.table(schema)
    this.remove(table, `${table.linkedBy} = ?`, [key])
  }

  deleteAll(schema: SchemaName, query = "", ...args: QueryArguments) {
    const table = this.table(schema)
    const { where, values } = this.condition(table, query, args)
    this.remove(table, where, values)
  }

  clear() {
    this.write(() => {
      for (const table of this.tables.all()) this.remove(table, "TRUE", [])
    })
  }

  onChange(schema: SchemaName, listener: (changes: Changes) => void) {
    return this.log.listen(this.table(schema), listener)
  }

  removeAllListeners() {
    this.log.removeAllListeners()
  }

  flushed() {
    return this.sql.flushed()
  }

  async purge() {
    await this.sql.purge?.()
  }

  close() {
    if (this.isClosed) return
    this.isClosed = true
    this.store.searches.forget()
    this.sql.close()
  }

  private table(schema: string) {
    if (this.isClosed) throw new Error("The database is closed")
    const table = this.tables.get(schema)
    if (!table) throw new Error(`The database has no schema "${schema}"`)
    return table
  }

  private matching<Item>(selection: Selection, query: string, given: QueryArguments) {
    const matching = query ? narrowed(selection, everything, query, given) : everything
    return listOf<Item>(this.store, selection, matching)
  }

  private condition(table: Table, query: string, given: QueryArguments) {
    const selection = this.store.records.allOf(table)
    const matching = narrowed(selection, everything, query, given)
    return matching.limit < 0 ? matching : narrowed(selection, matching, "", [])
  }

  private remove(table: Table, where: string, values: readonly SqlValue[]) {
    this.changing(() => {
      this.note(table, where, values, "deletion")
      this.store.records.deletions++
      this.store.searches.changed(table)
      this.sql.run(`DELETE FROM ${table.sql} AS t WHERE ${where}`, values)
    })
  }

  /** Logs the keys of the records that a bulk change is about to touch, if the table has listeners. */
  private note(table: Table, where: string, values: readonly SqlValue[], kind: "modification" | "deletion") {
    if (!table.key || !this.log.isWatched(table)) return
    for (const key of this.keys(table, where, values)) this.log.add(table, key, kind)
  }

  private keys(table: Table, where: string, values: readonly SqlValue[]) {
    const rows = this.sql.all(`SELECT ${table.linkedBy} FROM ${table.sql} t WHERE ${where}`, values)
    return rows.map(([key]) => key ?? null)
  }

  /** After a rollback, a record that was read during the transaction may not be stored. */
  private forgetRead() {
    this.store.searches.forget()
    this.store.records.deletions++
  }

  /** Listeners are called once the whole change is committed, and never for one that failed. */
  private changing<Result>(work: () => Result): Result {
    const start = this.log.length
    this.depth++
    try {
      return work()
    } catch (error) {
      this.log.forget(start)
      this.forgetRead()
      throw error
    } finally {
      this.depth--
      if (this.depth === 0) this.log.publish()
    }
  }
}

/** Opens the object database on an SQLite file. Creates the tables or brings them up to date. */
export const openDatabase = (sql: SqlDatabase, options: Options): Database => new LocalDatabase(sql, options)
