/*
 * Puts libsql, a native SQLite for Node, behind two interfaces. `openSqlFile` answers a
 * `SqlDatabase` directly, while `nativePart` offers the classes that the JavaScript of expo-sqlite
 * calls. There, `prepareSync` of the database fills a statement object, `runSync` executes it, and
 * `getAllSync` reads the rows that are left, so they must be called in this order.
 */
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import Database from "libsql"
import { madeOnce } from "./made-once"
import { transactions } from "./transactions"
import type { SqlDatabase, SqlValue } from "./types"

/** Native SQLite on a real file, as on the phone: for benchmarks, and for tests that open a file again. */
export const openSqlFile = (path: string): SqlDatabase => {
  const database = new Database(path)
  const prepared = madeOnce((sql: string) => database.prepare(sql))
  // Kept apart from `prepared`, because `raw(true)` changes the statement itself: its rows become
  // lists instead of objects.
  const readers = madeOnce((sql: string) => database.prepare(sql).raw(true))
  const run: SqlDatabase["run"] = (sql, values = []) => prepared(sql).run(values).changes
  return {
    run,
    all: (sql, values = []) => readers(sql).all(values) as SqlValue[][],
    transaction: transactions(run),
    waitForDisk: (isWaiting) => database.exec(`PRAGMA synchronous = ${isWaiting ? "FULL" : "NORMAL"}`),
    flushed: async () => {},
    close: () => database.close(),
  }
}

type Row = readonly unknown[]

class NativeStatement {
  prepared: Database.Statement | undefined
  /**
   * Empty until a reading statement has run, so `getAllSync` then answers no rows.
   */
  private rows: Iterator<Row> = [][Symbol.iterator]()

  runSync(_database: NativeDatabase, values: Record<string, unknown>) {
    if (!this.prepared) throw new Error("The statement isn't prepared")
    // The keys are positions, and JavaScript lists such keys in ascending order: `{ 0: 7, 1: "a"
    // }` becomes `[7, "a"]`.
    const given = Object.values(values)
    if (!this.prepared.reader) return { changes: this.prepared.run(given).changes, firstRowValues: [] }
    this.rows = this.prepared.raw(true).iterate(given) as Iterator<Row>
    // The first row is taken from the iterator here, and `getAllSync` answers only the rest: of
    // three rows, it gets two. Without any row, the list is empty.
    return { changes: 0, firstRowValues: this.rows.next().value ?? [] }
  }
  getAllSync() {
    const rows: Row[] = []
    for (let next = this.rows.next(); !next.done; next = this.rows.next()) rows.push(next.value)
    return rows
  }
  getColumnNamesSync = () => []
}

class NativeDatabase {
  private readonly file: Database.Database
  constructor(path: string) {
    this.file = new Database(path)
  }
  /**
   * Nothing to do: the constructor has already opened the file.
   */
  initSync() {}
  execSync(sql: string) {
    this.file.exec(sql)
  }
  prepareSync(statement: NativeStatement, sql: string) {
    statement.prepared = this.file.prepare(sql)
  }
  closeSync() {
    this.file.close()
  }
}

/** The native part of the phone's database package, on real files that aren't encrypted. */
export const nativePart = () => {
  // Each call makes a new folder, which lasts until the process ends, so that files can be opened
  // again.
  const folder = mkdtempSync(`${tmpdir()}/orvanta-sql-`)
  process.on("exit", () => rmSync(folder, { recursive: true, force: true }))
  return {
    defaultDatabaseDirectory: folder,
    ensureDatabasePathExistsSync() {},
    // Throws if the file doesn't exist, so callers have to know that it does.
    deleteDatabaseSync: (path: string) => rmSync(path),
    NativeDatabase,
    NativeStatement,
  }
}
