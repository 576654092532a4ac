import type { SqlValue } from "./types"

/** A statement as it was committed. */
export type Entry = { sql: string; values: readonly SqlValue[] }
/** Many entries have the same few long statements: each is kept once. */
type Batch = { statements: string[]; entries: [statement: number, values: readonly SqlValue[]][] }

const pack = (entries: readonly Entry[]): Batch => {
  const places = new Map<string, number>()
  const placeOf = (sql: string) => places.get(sql) ?? places.set(sql, places.size).size - 1
  const packed = entries.map(({ sql, values }): Batch["entries"][number] => [placeOf(sql), values])
  return { statements: [...places.keys()], entries: packed }
}
const unpack = ({ statements, entries }: Batch) =>
  entries.map(([place, values]): Entry => ({ sql: statements[place] ?? "", values }))

export const request = <Result>(asked: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    asked.onsuccess = () => resolve(asked.result)
    asked.onerror = () => reject(asked.error)
  })

/** Resolves once the browser has stored all of it: it may still refuse after each request has succeeded. */
export const committed = (transaction: IDBTransaction) =>
  new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error ?? new Error("The browser didn't store the data"))
  })

const open = (name: string) => {
  const opening = indexedDB.open(name, 1)
  opening.onupgradeneeded = () => {
    opening.result.createObjectStore("file")
    opening.result.createObjectStore("journal", { autoIncrement: true })
  }
  return request(opening)
}

export class TakenError extends Error {
  constructor() {
    super("The database was opened in another tab: reload this one to go on here")
  }
}

/**
 * What the browser stores of a database: a snapshot of the file, and the statements committed since. It
 * belongs to the tab that opened it last: two writing tabs would damage it, so each write checks this.
 */
export const openJournal = async (name: string) => {
  let browser = await open(name)
  const owner = `${Date.now()} ${Math.random()}`

  /** One transaction of the browser's storage: all of it is stored, or nothing. */
  const change = async <Result>(
    work: (file: IDBObjectStore, journal: IDBObjectStore) => Result | Promise<Result>,
  ): Promise<Result> => {
    const begin = () => browser.transaction(["file", "journal"], "readwrite")
    let transaction: IDBTransaction
    try {
      transaction = begin()
    } catch {
      // An iPhone closes the connection of a hidden tab.
      browser = await open(name)
      transaction = begin()
    }
    const done = committed(transaction)
    const result = await work(transaction.objectStore("file"), transaction.objectStore("journal"))
    await done
    return result
  }
  const changeOwn = (work: (file: IDBObjectStore, journal: IDBObjectStore) => void) =>
    change(async (file, journal) => {
      result.isTaken ||= (await request(file.get("owner"))) !== owner
      if (result.isTaken) throw new TakenError()
      work(file, journal)
    })

  const stored = await change(async (file, journal) => {
    file.put(owner, "owner")
    const [snapshot, entries] = await Promise.all([request(file.get("snapshot")), request(journal.getAll())])
    // Earlier versions stored plain bytes.
    return { snapshot: snapshot as Blob | Uint8Array<ArrayBuffer> | undefined, entries: entries as Batch[] }
  })

  const result = {
    snapshot: stored.snapshot && new Uint8Array(await new Blob([stored.snapshot]).arrayBuffer()),
    entries: stored.entries.flatMap(unpack),
    /** Whether another tab has opened the database. This one must not write any more. */
    isTaken: false,
    append: (entries: readonly Entry[]) => changeOwn((_file, journal) => journal.add(pack(entries))),
    /** Replaces the old snapshot and the whole journal with a new snapshot. */
    fold: (snapshot: Uint8Array) =>
      changeOwn((file, journal) => {
        // As a `Blob`: plain bytes would block the page while they are copied, here and at the next start.
        file.put(new Blob([snapshot as BlobPart]), "snapshot")
        journal.clear()
      }),
    close: () => browser.close(),
  }
  return result
}
export type Journal = Awaited<ReturnType<typeof openJournal>>
