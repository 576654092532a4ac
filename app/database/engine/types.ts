import type { schemas } from "../schemas"

/**
 * A schema is a row of data: from it follow the SQL table, the defaults and the type of its records.
 *
 * Field types: "string", "int", "double", "bool", "date", "mixed" (any scalar), "dictionary" (text to mixed).
 * A "?" behind a scalar says that it may be empty; "[]" makes an ordered list; "string?[]" a list that may hold
 * empty elements. The name of a schema is a link to one of its records, with "[]" an ordered list of links.
 */
export type FieldType = string
export type FieldSpec = FieldType | { readonly type: FieldType; readonly default: unknown }
export type Schema = {
  /** The field that holds the primary key; left out where records have no identity of their own. */
  readonly key?: string
  readonly fields: Readonly<Record<string, FieldSpec>>
}

export type Schemas = typeof schemas
export type SchemaName = keyof Schemas & string

type Mixed = string | number | boolean | Date | null
type Scalars = {
  string: string
  int: number
  double: number
  bool: boolean
  date: Date
  mixed: Mixed
  dictionary: Record<string, Mixed>
}
type TypeOf<Spec> = Spec extends { type: infer Type } ? Type : Spec
type ValueOf<Type> = Type extends `${infer Item}?[]`
  ? (ValueOf<Item> | null)[]
  : Type extends `${infer Item}[]`
    ? NonNullable<ValueOf<Item>>[]
    : Type extends `${infer Item}?`
      ? ValueOf<Item> | null
      : Type extends keyof Scalars
        ? Scalars[Type]
        : Type extends SchemaName
          ? RecordOf<Type> | null
          : never

/** A record as it is read. Every field is there; an empty one is null. */
export type RecordOf<Name extends SchemaName> = {
  -readonly [Field in keyof Schemas[Name]["fields"]]: ValueOf<TypeOf<Schemas[Name]["fields"][Field]>>
}

type GivenValue<Value> = Value extends Date
  ? Value
  : Value extends (infer Item)[]
    ? readonly GivenValue<Item>[]
    : Value extends object
      ? { readonly [Field in keyof Value]?: GivenValue<Value[Field]> }
      : Value
/** What a writer may give: absent fields keep what is stored, or take their default in a new record. */
export type ValuesOf<Name extends SchemaName> = {
  readonly [Field in keyof RecordOf<Name>]?: GivenValue<RecordOf<Name>[Field]>
}

/** A value bound to "$0", "$1" ... of a query text; IN takes a list. Values never become part of the text. */
export type QueryArgument = Mixed | readonly Mixed[]
export type QueryArguments = readonly QueryArgument[]

/**
 * The records that match a query, read when asked for: `length` counts, an index reads one record, `slice` a page.
 * The list is live: it always answers from what is stored now.
 */
export interface RecordList<Item> extends Iterable<Item> {
  readonly length: number
  readonly [index: number]: Item
  at(index: number): Item | undefined
  slice(start?: number, end?: number): Item[]
  map<Result>(work: (item: Item, index: number) => Result): Result[]
  forEach(work: (item: Item, index: number) => void): void
  find(test: (item: Item) => boolean): Item | undefined
  sorted(field: keyof Item & string, descending?: boolean): RecordList<Item>
  filtered(query: string, ...args: QueryArguments): RecordList<Item>
  /** A plain copy of all records, which later writes don't change. */
  toArray(): Item[]
  toJSON(): Item[]
}

/** What a finished write transaction did to the records of one schema, as primary keys. */
export type Changes = { insertions: string[]; modifications: string[]; deletions: string[] }

/**
 * The open database. All calls are synchronous.
 *
 * A record that was read behaves as a plain object: spreading, `Object.keys` and JSON give every field, links
 * included. It shows the state at the moment of reading; linked records are read when they are first
 * accessed. To keep a record with all linked records as they are now, take a `plainCopy`. To change a record,
 * `save` the changed fields.
 *
 * Queries compare fields, `client.name` of linked records and `client._id` of dictionaries with arguments
 * "$0", "$1" …: `=`, `!=`, `<`, `<=`, `>`, `>=`, `IN`, `CONTAINS`, `BEGINSWITH`, `ENDSWITH`, `LIKE` with "*"
 * and "?", each followed by `[c]` to ignore the case; `AND`, `OR`, `NOT`. Of a list, one element must match
 * (`ANY tags._id = $0`), or its length (`tags.@size > 0`). `SORT(name ASC, time DESC)`,
 * `DISTINCT(product_id)` and `LIMIT(50)` follow at the end.
 */
export interface Database {
  readonly isClosed: boolean
  /** Whether the changes that listeners are called for come from a pull, so that more may follow soon. */
  readonly isReceiving: boolean
  get<Name extends SchemaName>(schema: Name, key: string): RecordOf<Name> | undefined
  /** Without a query: every record, in the order in which they were first stored. */
  list<Name extends SchemaName>(
    schema: Name,
    query?: string,
    ...args: QueryArguments
  ): RecordList<RecordOf<Name>>
  /**
   * Like `list`, with only some of the fields: large ones, like the bodies of the queue, then aren't read.
   */
  select<Name extends SchemaName, Field extends keyof RecordOf<Name> & string>(
    schema: Name,
    fields: readonly Field[],
    query?: string,
    ...args: QueryArguments
  ): RecordList<Pick<RecordOf<Name>, Field>>
  /** The texts of every record that contains `part` in any field, also inside lists and dictionaries. */
  textsWith(part: string, schemas?: readonly SchemaName[]): string[]
  /**
   * Runs the work as one transaction: all of it is stored, or nothing. An inner `write` joins the outer one.
   */
  write<Result>(work: () => Result): Result
  /**
   * Like `write`, for records that can be pulled again. It doesn't wait for the disk: if the phone loses
   * power, the changes may be lost, unless a later `write` has finished.
   */
  writeReceived<Result>(work: () => Result): Result
  /** Creates the record or updates the stored one; nested records are stored in their own schemas. */
  save<Name extends SchemaName>(schema: Name, values: ValuesOf<Name>): void
  saveAll<Name extends SchemaName>(schema: Name, values: Iterable<ValuesOf<Name>>): void
  /** Sets the same values on every record that matches, or on all. */
  updateAll<Name extends SchemaName>(
    schema: Name,
    values: ValuesOf<Name>,
    query?: string,
    ...args: QueryArguments
  ): void
  delete(schema: SchemaName, key: string): void
  /** Deletes every record that matches the query; without a query, all records of the schema. */
  deleteAll(schema: SchemaName, query?: string, ...args: QueryArguments): void
  /** Deletes every record of every schema. */
  clear(): void
  /**
   * Calls the listener after each transaction that changed records of the schema. If committed changes
   * couldn't be written to the disk and were undone, it is called without keys. Returns a function that
   * removes the listener.
   */
  onChange(schema: SchemaName, listener: (changes: Changes) => void): () => void
  removeAllListeners(): void
  /**
   * Resolves once everything written so far would survive the end of the application; on a phone that is at
   * once. Await it before you tell the user that something is saved.
   */
  flushed(): Promise<void>
  /**
   * Removes the remains of deleted records from a browser's storage. On a phone the file is encrypted, so
   * nothing is to be done.
   */
  purge(): Promise<void>
  close(): void
}
