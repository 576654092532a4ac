import type { SchemaName, ValuesOf } from "../../../database/engine/types"
import { schemas } from "../../../database/schemas"

/*
 * What the back office answers becomes a model: a record with the names and defaults that the application uses. Each
 * model is a table with one row a field.
 *
 *   class Reminder extends model({
 *     name: text,                                                 // sent under the same name, "" by default
 *     to: field(0, "to_time"),                                    // sent under another name
 *     photo: field<string | null>(null, orElse("picture", null)), // sometimes not sent
 *     isRead: field(false, unfilled),                             // never sent
 *   }) {}
 *
 * `Reminder.from(record)` makes the model of a received record, `new Reminder({ name })` one of our own.
 */

/**
 * Where a received record holds the value of a field: under another name, or worked out of the whole record by a
 * function that names the part of it that it reads.
 */
type Source<Value> = string | ((record: never) => Value) | typeof unfilled

/** The back office doesn't send this field: its default stays. */
export const unfilled = Symbol("unfilled")

/** The value under this name, or the given one where there is none. */
export const orElse =
  <Value>(name: string, instead: Value | (() => Value)) =>
  (record: Readonly<Record<string, Value | null | undefined>>): Value =>
    record[name] ?? fresh(instead)

type Field<Value> = { readonly initial?: Value | (() => Value); readonly source?: Source<Value> }

/** A field with a default. Lists and objects are made by a function, so that no two models share one. */
export const field = <Value>(initial: Value | (() => Value), source?: Source<Value>): Field<Value> => ({
  initial,
  source,
})
/** A field without a default. */
export const received = <Value>(source?: Source<Value>): Field<Value> => ({ source })

export const text = field("")
export const flag = field(false)
export const list = <Item>(source?: Source<Item[]>) => field<Item[]>(() => [], source)

// Companies link their records by hand. Some links are empty, some hold no more than a key, others the whole record.

const idOf = (link: unknown): unknown => (typeof link === "object" && link ? Reflect.get(link, "_id") : link)
/** The key of what a record links, or "". */
export const linkedId = (name: string) => (record: object) => String(idOf(Reflect.get(record, name)) || "")
export const linkedIds = (name: string) => (record: object) => {
  const links: unknown = Reflect.get(record, name)
  return Array.isArray(links) ? links.map(idOf).filter(Boolean).map(String) : []
}
/** The linked records themselves. A link that is only a key becomes a record with nothing but its `_id`. */
export const linkedRecords = <Item extends object>(links: readonly Item[] | null | undefined) =>
  (Array.isArray(links) ? links : [])
    .filter(idOf)
    .map((link) => (typeof link === "object" ? link : { _id: link }) as Item)

/** The same row for many fields. */
export const each = <Value, Name extends string>(row: Field<Value>, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, row])) as Record<Name, Field<Value>>

/** The fields of a stored record, each as it was received: for what the phone keeps just as it comes. */
export const stored = <Name extends SchemaName>(schema: Name) =>
  each(received(), ...Object.keys(schemas[schema].fields)) as unknown as {
    [Key in keyof ValuesOf<Name>]-?: Field<Required<ValuesOf<Name>>[Key]>
  }

type Rows = Readonly<Record<string, Field<unknown>>>
type Attributes<Table extends Rows> = {
  -readonly [Name in keyof Table]: Table[Name] extends Field<infer Value> ? Value : never
}
type Model<Values> = Values & { setAttributes(attributes: Partial<Values>): void }
type ModelClass<Values> = {
  new (attributes?: Partial<Values>): Model<Values>
  /** The model of a received record. `changes` are the fields that this answer holds elsewhere. */
  from<Instance>(
    this: new (
      attributes: Partial<Values>,
    ) => Instance,
    record: object,
    changes?: { readonly [Name in keyof Values]?: Source<Values[Name]> },
  ): Instance
}

/**
 * The class of a model: its defaults, and over them every attribute that it is given. An attribute that is given
 * without a value counts too, so a default survives only where a field isn't sent at all.
 */
export function model<Table extends Rows>(table: Table): ModelClass<Attributes<Table>> {
  const rows = Object.entries<Field<unknown>>(table)
  const defaults = rows.filter(([, row]) => "initial" in row)

  class ResponseModel {
    constructor(attributes: object = {}) {
      for (const [name, { initial }] of defaults) {
        if (!(name in attributes)) Reflect.set(this, name, fresh(initial))
      }
      this.setAttributes(attributes)
    }

    setAttributes(attributes: object) {
      Object.assign(this, attributes)
    }
  }

  // Without the constructor, which would copy every field once more: a company has very many clients.
  function from(
    this: { prototype: object },
    record: object,
    changes: Readonly<Record<string, Source<unknown>>> = {},
  ) {
    const made: Record<string, unknown> = Object.create(this.prototype)
    for (const [name, { source, initial }] of rows) {
      const place = changes[name] ?? source ?? name
      made[name] = place === unfilled ? fresh(initial) : read(record, place)
    }
    return made
  }

  // The fields exist only as rows of the table, which the compiler can't follow into a class.
  return Object.assign(ResponseModel, { from }) as unknown as ModelClass<Attributes<Table>>
}

const fresh = <Value>(initial: Value | (() => Value)): Value =>
  initial instanceof Function ? initial() : initial

const read = (record: object, place: string | ((record: never) => unknown)) =>
  // The function says itself which part of the record it expects.
  typeof place === "function" ? place(record as never) : (record as Record<string, unknown>)[place]
