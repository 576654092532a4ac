import type { SqlDatabase, SqlValue } from "../../platform/sql/types"
import { indexes } from "./indexes"
import { type Column, quoted, ROW, type Schemas, type Table, type Tables } from "./tables"
import type { Schema } from "./types"

const literal = (value: SqlValue) =>
  typeof value === "string" ? `'${value.replaceAll("'", "''")}'` : String(value)

const createTable = ({ sql, columns, key }: Table) => {
  const definitions = columns.map((column) => {
    const standard = column.standard === undefined ? "" : ` DEFAULT ${literal(column.standard)}`
    return `${column.sql}${column === key ? " UNIQUE" : ""}${standard}`
  })
  return `CREATE TABLE ${sql} (${ROW} INTEGER PRIMARY KEY, ${definitions.join(", ")})`
}

/** Deletes records without a key as soon as no other record links them. */
const createTriggers = (table: Table) =>
  table.columns.flatMap((column) => {
    if (column.kind !== "link" || column.target.key) return []
    const links = column.isList ? `SELECT value FROM json_each(OLD.${column.sql})` : `OLD.${column.sql}`
    const remove = `BEGIN DELETE FROM ${column.target.sql} WHERE ${ROW} IN (${links}); END`
    const name = `${table.name}.${column.name}`
    return [
      `CREATE TRIGGER ${quoted(`${name} gone`)} AFTER DELETE ON ${table.sql} ${remove}`,
      `CREATE TRIGGER ${quoted(`${name} changed`)} AFTER UPDATE OF ${column.sql} ON ${table.sql}
        WHEN OLD.${column.sql} IS NOT NEW.${column.sql} ${remove}`,
    ]
  })

const createIndexes = () =>
  Object.entries(indexes).flatMap(([table, lists]) =>
    lists.map((fields) => {
      const name = quoted(`${table}.${fields.join(".")}`)
      return `CREATE INDEX ${name} ON ${quoted(table)} (${fields.map(quoted)})`
    }),
  )

/**
 * How a field is stored. Whole and other numbers are stored alike, and so are optional and required fields.
 */
const storedTypeOf = (schema: Schema | undefined, field: string) => {
  const spec = schema?.fields[field]
  return (typeof spec === "string" ? spec : spec?.type)?.replace("?", "").replace(/^int\b/, "double")
}

/** The SQL expression that fills a column of the new table; undefined if the column's default will do. */
const copied = (table: Table, column: Column, before: Schema | undefined, after: Schema | undefined) => {
  const zero = column.kind === "value" && column.type === "string" ? "" : 0
  const standard = literal(column.standard ?? zero)
  if (storedTypeOf(before, column.name) === storedTypeOf(after, column.name)) {
    // The field may have been optional before, and hold nulls.
    return column.isOptional || column.isList ? column.sql : `ifnull(${column.sql}, ${standard})`
  }
  if (column === table.key) return `CAST(${ROW} AS TEXT)`
  return column.isRequired ? standard : undefined
}

/** Reads a file as it is, before it is brought up to date. A new file has version 0. */
export const storedFile = (sql: SqlDatabase) => {
  const version = Number(sql.all("PRAGMA user_version")[0]?.[0])
  const definition = () =>
    version > 0 ? String(sql.all("SELECT text FROM _schema")[0]?.[0]) : '{"schemas":{}}'
  const schemas = (): Schemas => JSON.parse(definition()).schemas
  return {
    version,
    definition,
    schemas,
    all(schema: string) {
      const fields = Object.keys(schemas()[schema]?.fields ?? {})
      if (fields.length === 0) return []
      const rows = sql.all(`SELECT ${fields.map(quoted)} FROM ${quoted(schema)} ORDER BY ${ROW}`)
      return rows.map((row) => Object.fromEntries(fields.map((field, index) => [field, row[index]!])))
    },
  }
}

/** A newer version of the application wrote the file. */
export class NewerFileError extends Error {}

/**
 * Creates the tables for the schemas. A file that has them already costs one comparison. An older file is
 * brought up to date in one transaction, in which the migration sets what the defaults don't give.
 */
export const prepareSchema = (
  sql: SqlDatabase,
  tables: Tables,
  { schemas, version }: { schemas: Schemas; version: number },
  migrate: (fromVersion: number) => void,
) => {
  const wanted = JSON.stringify({ schemas, indexes })
  const file = storedFile(sql)
  if (file.version === version && file.definition() === wanted) return
  if (file.version > version) {
    throw new NewerFileError(`The file is of version ${file.version}, newer than ${version}`)
  }

  sql.transaction(() => {
    const before = file.schemas()
    const stored = sql.all(
      "SELECT type, name, sql FROM sqlite_master WHERE sql IS NOT NULL AND name <> '_schema'",
    )
    const definitions = new Map<SqlValue | undefined, SqlValue | undefined>()
    for (const type of ["trigger", "index"]) {
      for (const [kind, name] of stored) if (kind === type) sql.run(`DROP ${type} ${quoted(String(name))}`)
    }
    for (const [kind, name, definition] of stored) if (kind === "table") definitions.set(name, definition)

    for (const table of tables.all()) {
      const definition = createTable(table)
      const old = definitions.get(table.name)
      definitions.delete(table.name)
      if (old === definition) continue
      if (old) sql.run(`ALTER TABLE ${table.sql} RENAME TO _before`)
      sql.run(definition)
      if (!old) continue
      const copies = table.columns.flatMap((column) => {
        const from = copied(table, column, before[table.name], schemas[table.name])
        return from ? [{ to: column.sql, from }] : []
      })
      sql.run(
        `INSERT INTO ${table.sql} (${[ROW, ...copies.map(({ to }) => to)]})
          SELECT ${[ROW, ...copies.map(({ from }) => from)]} FROM _before ORDER BY ${ROW}`,
      )
      sql.run("DROP TABLE _before")
    }
    for (const name of definitions.keys()) sql.run(`DROP TABLE ${quoted(String(name))}`)
    for (const statement of [...tables.all().flatMap(createTriggers), ...createIndexes()]) sql.run(statement)
    if (file.version > 0 && file.version < version) migrate(file.version)

    sql.run("CREATE TABLE IF NOT EXISTS _schema (text)")
    sql.run("DELETE FROM _schema")
    sql.run("INSERT INTO _schema VALUES (?)", [wanted])
    sql.run(`PRAGMA user_version = ${version}`)
  })
}
