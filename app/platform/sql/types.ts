export type SqlValue = string | number | null

/** An open SQLite database. Every call is synchronous; statements stay prepared. */
export interface SqlDatabase {
  /** A statement that changes something. Answers how many rows it changed. */
  run(sql: string, values?: readonly SqlValue[]): number
  /** A statement that only reads. A row holds its values in the order of the columns. */
  all(sql: string, values?: readonly SqlValue[]): SqlValue[][]
  /** All changes of `work` are kept, or none. A transaction inside another can fail by itself. */
  transaction<Result>(work: () => Result): Result
  /**
   * Whether a commit waits for the disk, as all do at first. One that doesn't can be lost when the battery
   * runs out, until a later one has waited. Missing where it makes no difference.
   */
  waitForDisk?(isWaiting: boolean): void
  /** Resolves once all commits so far would survive the end of the program; fails if they can't. */
  flushed(): Promise<void>
  /** Removes deleted rows from the disk at once. Missing where the file is encrypted. */
  purge?(): Promise<void>
  /** The listener is called after committed changes were undone because they couldn't be stored. */
  onUndone?(listener: () => void): void
  close(): void
}

/** The file is there, and can't be read without its key. */
export class KeyNotFoundError extends Error {}
