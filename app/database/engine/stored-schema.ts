import type { SqlDatabase, SqlValue } from "../../platform/sql/types"
import { indexes } from "./indexes"
import { type Column, quoted, ROW, type Table } from "./tables"
import type { Schema } from "./types"

export type Schemas = Readonly<Record<string, Schema>>

/** An older file's records as it holds them, also those fields that are gone by now. */
export type OldFile = { version: number; all(schema: string): Record<string, SqlValue>[] }

const createTable = ({ sql, columns, key }: Table) => {
  const definitions = columns.map(
    (column) => `${column.sql}${column === key ? " UNIQUE" : ""}${column.defaultSql}`,
  )
  return `CREATE TABLE ${sql} (${ROW} INTEGER PRIMARY KEY, ${definitions.join(", ")})`
}

/** Records without a key live as long as another one links them. */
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

const typeOf = (schema: Schema | undefined, field: string) => {
  const spec = schema?.fields[field]
  return (typeof spec === "string" ? spec : spec?.type)?.replace("?", "")
}

/** Where a column of the new table gets its values from; nothing where the default will do. */
const copied = (table: Table, column: Column, before: Schema | undefined, after: Schema | undefined) => {
  const zero = column.kind === "value" && column.type === "string" ? "''" : "0"
  if (typeOf(before, column.name) === typeOf(after, column.name)) {
    return column.isRequired ? `ifnull(${column.sql}, ${zero})` : column.sql
  }
  if (column === table.key) return `CAST(${ROW} AS TEXT)`
  return column.isRequired ? zero : undefined
}

/**
 * Makes the tables that the schemas ask for. A file that has them already costs one comparison; an older one is
 * brought up to date in one transaction, in which the migration sets what the defaults don't give.
 */
export const prepareSchema = (
  sql: SqlDatabase,
  tables: ReadonlyMap<string, Table>,
  { schemas, version }: { schemas: Schemas; version: number },
  migrate: (old: OldFile) => void,
) => {
  const wanted = JSON.stringify({ schemas, indexes })
  const fileVersion = Number(sql.all("PRAGMA user_version")[0]?.[0])
  const found = fileVersion > 0 ? String(sql.all("SELECT text FROM _schema")[0]?.[0]) : '{"schemas":{}}'
  if (fileVersion === version && found === wanted) return
  if (fileVersion > version) throw new Error(`The file is of version ${fileVersion}, newer than ${version}`)

  sql.transaction(() => {
    const before: { schemas: Schemas } = JSON.parse(found)
    const namesOf = (type: string) =>
      sql
        .all("SELECT name FROM sqlite_master WHERE type = ? AND sql IS NOT NULL", [type])
        .map(([name]) => String(name))
    for (const type of ["trigger", "index"]) {
      for (const name of namesOf(type)) sql.run(`DROP ${type} ${quoted(name)}`)
    }

    const existing = new Map(
      sql.all("SELECT name, sql FROM sqlite_master WHERE type = 'table'").map(([name, text]) => [name, text]),
    )
    /** By what name the records are found as they were. */
    const oldNames = new Map(Object.keys(before.schemas).map((name) => [name, name]))
    for (const table of tables.values()) {
      const definition = createTable(table)
      if (existing.get(table.name) === definition) continue
      const oldName = `${table.name} before`
      if (existing.has(table.name)) {
        sql.run(`ALTER TABLE ${table.sql} RENAME TO ${quoted(oldName)}`)
        oldNames.set(table.name, oldName)
      }
      sql.run(definition)
      if (!existing.has(table.name)) continue
      const copies = table.columns.flatMap((column) => {
        const from = copied(table, column, before.schemas[table.name], schemas[table.name])
        return from ? [[column.sql, from] as const] : []
      })
      sql.run(
        `INSERT INTO ${table.sql} (${[ROW, ...copies.map(([to]) => to)]})
          SELECT ${[ROW, ...copies.map(([, from]) => from)]} FROM ${quoted(oldName)} ORDER BY ${ROW}`,
      )
    }

    if (fileVersion > 0 && fileVersion < version) {
      migrate({
        version: fileVersion,
        all: (name) => {
          const fields = Object.keys(before.schemas[name]?.fields ?? {})
          const oldName = oldNames.get(name)
          if (!oldName) return []
          return sql
            .all(`SELECT ${fields.map(quoted)} FROM ${quoted(oldName)} ORDER BY ${ROW}`)
            .map((row) => Object.fromEntries(fields.map((field, index) => [field, row[index]!])))
        },
      })
    }

    for (const [name, oldName] of oldNames) {
      if (oldName !== name || !tables.has(name)) sql.run(`DROP TABLE ${quoted(oldName)}`)
    }
    for (const statement of [...[...tables.values()].flatMap(createTriggers), ...createIndexes()])
      sql.run(statement)
    sql.run("CREATE TABLE IF NOT EXISTS _schema (text)")
    sql.run("DELETE FROM _schema")
    sql.run("INSERT INTO _schema VALUES (?)", [wanted])
    sql.run(`PRAGMA user_version = ${version}`)
  })
}
