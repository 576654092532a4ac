import { DB } from ".."
import type { Database, QueryArguments, RecordList, RecordOf, SchemaName, ValuesOf } from "../engine/types"
import { schemas } from "../schemas"

/** The open database. Asked for at each call, because a sign-out or a test can put another one in its place. */
export const database = () => {
  const open = DB.get()
  if (!open) throw new Error("The local database is not open")
  return open
}

/** Runs the work as one transaction. Resolves once what it wrote would survive the end of the program. */
export const written = async <Result>(work: (db: Database) => Result) => {
  const db = database()
  const result = db.write(() => work(db))
  await db.flushed()
  return result
}

export const keyOf = (schemaName: SchemaName) => {
  const schema = schemas[schemaName]
  return "key" in schema ? schema.key : undefined
}

/**
 * What every record class can do with the records of its schema. Each call is a transaction of its own; work that
 * must hold together belongs into one `write` of the database.
 *
 * The calls that take a schema name work on the class's own schema without one.
 */
export class Collection<Name extends SchemaName = SchemaName> {
  readonly #schemaName: Name | undefined

  constructor(schemaName?: Name) {
    this.#schemaName = schemaName
  }

  #nameOr<Other extends SchemaName>(other: Other | undefined) {
    const name = other ?? this.#schemaName
    if (!name) throw new Error("This collection was made without the name of a schema")
    // Without another name, `Other` is the class's own: its default in every signature below.
    return name as Other
  }

  async _getRealmObject<Other extends SchemaName = Name>(
    key: string,
    schemaName?: Other,
  ): Promise<RecordOf<Other> | undefined> {
    return database().get(this.#nameOr(schemaName), key)
  }

  /** Values from outside are never part of the query: write "$0", "$1" … there and pass them as `values`. */
  async _getRealmList<Other extends SchemaName = Name>(
    query?: string,
    values: QueryArguments = [],
    schemaName?: Other,
  ): Promise<RecordList<RecordOf<Other>>> {
    return database().list(this.#nameOr(schemaName), query || undefined, ...values)
  }

  /** Creates the record or changes the stored one. Fields that the values don't carry stay as they are. */
  _updateRealm<Other extends SchemaName = Name>(values: ValuesOf<Other>, schemaName?: Other) {
    return written((db) => db.save(this.#nameOr(schemaName), values))
  }

  _pushToRealmList(key: string, field: keyof RecordOf<Name> & string, value: unknown) {
    return written((db) => {
      const name = this.#nameOr<Name>(undefined)
      const list = db.get(name, key)?.[field]
      if (!Array.isArray(list)) throw new Error(`There is no list "${field}" in ${name} "${key}"`)
      // Whether the value fits the list, the database checks: the field's name doesn't tell its type.
      db.save(name, { [keyOf(name) ?? ""]: key, [field]: [...list, value] } as ValuesOf<Name>)
    })
  }

  deleteSchema() {
    return written((db) => db.deleteAll(this.#nameOr<Name>(undefined)))
  }

  _deleteSchema(schemaName: SchemaName) {
    return written((db) => db.deleteAll(schemaName))
  }

  _deleteRealm(key: string, schemaName?: SchemaName) {
    return written((db) => db.delete(this.#nameOr(schemaName), key))
  }

  _deleteFilterSchema(query: string, values: QueryArguments = []) {
    return written((db) => db.deleteAll(this.#nameOr<Name>(undefined), query, ...values))
  }

  _bulkUpdateCollection(values: ValuesOf<Name>) {
    return written((db) => db.updateAll(this.#nameOr<Name>(undefined), values))
  }

  _deleteAllSchemas() {
    return written((db) => db.clear())
  }
}
