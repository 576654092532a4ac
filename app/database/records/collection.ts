import { DB } from ".."
import type { Database, QueryArguments, RecordList, RecordOf, SchemaName, ValuesOf } from "../engine/types"
import { schemas } from "../schemas"

/** The open database. Call this each time: a sign-out or a test can replace the database. */
export const database = () => {
  const open = DB.get()
  if (!open) throw new Error("The local database is not open")
  return open
}

/** Runs the work as one transaction. Resolves once its changes would survive the end of the application. */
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
 * The methods that all record classes share. Each call is a transaction of its own: changes that belong
 * together go into one `write` of the database.
 *
 * Without a `schemaName`, a method works on the class's own schema.
 */
export class Collection<Name extends SchemaName = SchemaName> {
  readonly #schemaName: Name | undefined

  constructor(schemaName?: Name) {
    this.#schemaName = schemaName
  }

  #nameOr<Other extends SchemaName>(other: Other | undefined) {
    const name = other ?? this.#schemaName
    if (!name) throw new Error("This collection was made without the name of a schema")
    // Without `other`, the type `Other` is `Name`: its default in every signature below.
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
      // The database checks whether the value fits the list: TypeScript can't tell from the field's name.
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
