export type SqlValue = string | number | null

/** An open SQLite database. Every call is synchronous; statements stay prepared. */
export interface SqlDatabase {
  /** A statement that changes something. Answers how many rows it changed. */
  run(sql: string, values?: readonly SqlValue[]): number
  /** A statement that only reads. A row holds its values in the order of the columns. */
  all(sql: string, values?: readonly SqlValue[]): SqlValue[][]
  /** All that the work does holds, or nothing. Inside another transaction it's a part that can fail by itself. */
  transaction<Result>(work: () => Result): Result
  /**
   * Whether a commit waits for the disk, as all do at first. An empty battery can undo one that doesn't, until a later one
   * has waited. Left out where nothing tells them apart.
   */
  waitForDisk?(isWaiting: boolean): void
  /** Resolves as soon as all that is committed by now would outlive the program; fails when it never will. */
  flushed(): Promise<void>
  /** Takes deleted rows from the disk at once. Left out where the file is encrypted. */
  purge?(): Promise<void>
  /** Called back after committed changes were undone, because they could not be made to last. */
  onUndone?(listener: () => void): void
  close(): void
}

/** The file is there, and can't be read without its key. */
export class KeyNotFoundError extends Error {}
