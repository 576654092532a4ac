/*
 * Checks what survives a reload when commits go from a database in memory to the browser's
 * storage, here an IndexedDB that fake-indexeddb keeps in memory. A reload or a second tab is
 * simply another `openJournal` on the same name, which also makes the newcomer the owner. A test
 * therefore reads back once the older database is done, or when it expects that one to be refused.
 * Commits are stored in the background, hence the waits for `flushed`.
 */
import "fake-indexeddb/auto"
import { forceCloseDatabase } from "fake-indexeddb"
import initSqlJs from "sql.js"
import { openJournal } from "./journal"
import { journaledDatabase } from "./journaled"

let name = ""
beforeEach(() => {
  // The fake storage outlives a single test, so a name of its own keeps each test from finding the
  // rows of another.
  name = `file ${expect.getState().currentTestName}`
})

/** What a reload does: everything in memory is gone. */
const open = async (shortJournal?: number) =>
  journaledDatabase(await initSqlJs(), await openJournal(name), shortJournal, 0)
/** Long enough for a snapshot. */
const pause = () => new Promise((resolve) => setTimeout(resolve, 20))
const numbers = async () =>
  (await open()).all("SELECT number FROM numbers ORDER BY number").map(([number]) => number)

const create = async (shortJournal?: number) => {
  const database = await open(shortJournal)
  database.run("CREATE TABLE numbers (number UNIQUE, text)")
  return {
    database,
    add: (number: number, text = "") => database.run("INSERT INTO numbers VALUES (?, ?)", [number, text]),
  }
}

// With 150, the sizes decide when the snapshot comes: the CREATE text counts 42, and each INSERT
// 33 plus 8 for its number. Two adds give 42 + 2 × 41 = 124, the third gives 165, so the snapshot
// follows it and the later rows stay in the journal. Without a value, the limit of 4,000,000 is
// never reached.
test.each([
  { title: "from the journal", shortJournal: undefined },
  { title: "from snapshots", shortJournal: 0 },
  { title: "from a snapshot and the journal since", shortJournal: 150 },
])("a reload finds all that was reported as stored, $title", async ({ shortJournal }) => {
  const { database, add } = await create(shortJournal)
  for (const number of [1, 2, 3, 4]) {
    add(number)
    await database.flushed()
    await pause()
  }
  // No wait in between: the write of 5 starts at once, and 6 goes with the next one, which
  // `flushed` has to cover.
  add(5)
  add(6)
  await database.flushed()
  expect((await openJournal(name)).snapshot !== undefined).toBe(shortJournal !== undefined)
  expect(await numbers()).toEqual([1, 2, 3, 4, 5, 6])
})

test("after a sign-out the browser's storage holds nothing of what was deleted", async () => {
  const { database, add } = await create(0)
  const stored = async () => {
    const { snapshot, entries } = await openJournal(name)
    return Buffer.from(snapshot ?? []).toString() + JSON.stringify(entries)
  }
  add(1, "Al Madina")
  await database.flushed()
  await pause()
  // By now the name is in the snapshot. This commit and the next add only 69 to the journal, far
  // less than half the file, so no new snapshot would replace the old one without `purge`.
  database.run("DELETE FROM numbers")
  add(2, "a counter")
  await database.flushed()
  await database.purge?.()
  expect(await stored()).not.toContain("Al Madina")
  expect(await numbers()).toEqual([2])
})

test("what failed isn't replayed, neither a whole transaction nor a part of one", async () => {
  const { database, add } = await create()
  const failing = (number: number) => () =>
    database.transaction(() => {
      add(number)
      add(1)
    })
  add(1)
  expect(failing(2)).toThrow("UNIQUE")
  database.transaction(() => {
    add(3)
    // The inner failure cuts the log back to where the inner transaction began: 4 goes, 3 stays,
    // and 5 is added after it.
    expect(failing(4)).toThrow("UNIQUE")
    add(5)
  })
  await database.flushed()
  expect(await numbers()).toEqual([1, 3, 5])
})

test("the tab opened last has the database: an older one can't spoil it, and says so", async () => {
  const { database, add } = await create()
  await database.flushed()
  const newTab = await open()
  // The older tab learns of the new one only when it writes: this call still succeeds in memory,
  // `flushed` fails, and from then on `run` itself throws.
  add(1)
  await expect(database.flushed()).rejects.toThrow("another tab")
  expect(() => add(2)).toThrow("another tab")

  newTab.run("INSERT INTO numbers VALUES (3, '')")
  await newTab.flushed()
  expect(await numbers()).toEqual([3])
})

test("a browser that has ended the connection gets it anew with the next write, and the newest tab stays the owner", async () => {
  const begun = jest.spyOn(IDBDatabase.prototype, "transaction")
  // The spy notes on which connection each transaction was begun, so the last one is the
  // connection in use.
  const endConnection = () => forceCloseDatabase(begun.mock.contexts.at(-1))
  const { database, add } = await create()
  await database.flushed()
  endConnection()
  add(1)
  await database.flushed()
  endConnection()
  expect(await numbers()).toEqual([1])
  // Connecting again doesn't claim the file: the owner noted by `numbers` stays, and this write is
  // refused.
  add(2)
  await expect(database.flushed()).rejects.toThrow("another tab")
})

test("what the browser can't store is undone, with what builds upon it, and nothing else", async () => {
  const journal = await openJournal(name)
  const database = journaledDatabase(await initSqlJs(), journal)
  const undone = jest.fn()
  database.onUndone?.(undone)
  const add = (number: number) => {
    database.run("INSERT INTO numbers VALUES (?)", [number])
    return database.flushed()
  }
  const inMemory = () => database.all("SELECT number FROM numbers ORDER BY number").flat()
  // Taken before the spy replaces it, or the mock would call itself.
  const { append } = journal
  jest.spyOn(journal, "append").mockImplementation(async (entries) => {
    if (entries.some(({ values }) => values.includes(2))) throw new Error("The disk is full")
    return append(entries)
  })
  database.run("CREATE TABLE numbers (number)")
  await add(1)

  const full = expect(add(2)).rejects.toThrow("full")
  // The next write comes while this one is still being stored.
  await Promise.resolve()
  // The browser would take 3, but its savepoint lies inside that of 2 and is rolled back with it.
  const later = expect(add(3)).rejects.toThrow("full")
  await Promise.all([full, later])
  expect(undone).toHaveBeenCalledTimes(1)
  expect(inMemory()).toEqual([1])

  await database.flushed()
  await add(4)
  expect(inMemory()).toEqual([1, 4])
  expect(await numbers()).toEqual([1, 4])
})
