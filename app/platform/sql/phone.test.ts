/*
 * Runs the phone's `openSqlDatabase` in Node, with its native parts replaced by libsql, `node:fs`
 * and constant random bytes. The files are real and stay until the process ends, so a test can
 * close a database and open it again. The tests about a missing key share one file and must run in
 * their order: each removes keys from what the one before has left, and the last gives the file
 * up.
 */
import AsyncStorage from "@react-native-async-storage/async-storage"
import { openDatabase } from "../../database/engine/database"
import { schemas, schemaVersion } from "../../database/schemas"
import { device } from "../device"
import { storage } from "../storage"
import { openSqlDatabase } from "."
import { KeyNotFoundError } from "./types"

// Jest runs these factories before the imports are ready, so they load what they need themselves.
// Whatever native module is asked for, the answer is the SQLite one.
jest.mock("expo", () => ({
  requireNativeModule: () => jest.requireActual<typeof import("./testing")>("./testing").nativePart(),
}))
jest.mock("expo-file-system", () => {
  const fs = jest.requireActual<typeof import("node:fs")>("node:fs")
  return {
    File: class {
      private readonly place: URL
      constructor(address: string) {
        this.place = new URL(address)
      }
      /**
       * A getter, since the code under test reads `exists` without calling it.
       */
      get exists() {
        return fs.existsSync(this.place)
      }
      textSync = () => fs.readFileSync(this.place, "utf8")
      write = (text: string) => fs.writeFileSync(this.place, text)
    },
  }
})
// 171 is `ab` in hexadecimal, so a key of 32 such bytes is a text that a test can predict.
jest.mock("expo-crypto", () => ({ getRandomBytes: (count: number) => new Uint8Array(count).fill(171) }))

// The package looks for developer tools, and warns that there are none.
beforeEach(() => void jest.spyOn(console, "warn").mockImplementation(() => {}))

test("the phone's database keeps rows, counts changes and undoes what failed", async () => {
  const db = await openSqlDatabase("records")
  db.run("CREATE TABLE client (id INTEGER, name TEXT)")
  expect(db.run("INSERT INTO client VALUES (?, ?), (?, ?)", [1, "هدى", 2, null])).toBe(2)
  const failing = () => {
    db.run("DELETE FROM client")
    throw new Error("no")
  }
  expect(() => db.transaction(failing)).toThrow("no")

  // The three calls have the same text, so they share one prepared statement and differ only in
  // the value bound to it.
  const after = (id: number) => db.all("SELECT id, name FROM client WHERE id > ? ORDER BY id", [id])
  expect([after(0), after(1), after(2)]).toEqual([
    [
      [1, "هدى"],
      [2, null],
    ],
    [[2, null]],
    [],
  ])
  db.close()
  expect((await openSqlDatabase("records")).all("SELECT count(*) FROM client")).toEqual([[2]])
})

test("only received records don't wait for the disk, also after some that failed", async () => {
  const sql = await openSqlDatabase("received")
  const db = openDatabase(sql, { schemas, version: schemaVersion })
  let asked = 0
  // A different text each time: SQLite answers this pragma when it is prepared.
  const waiting = () => sql.all(`PRAGMA synchronous -- ${asked++}`)
  const failing = () => {
    throw new Error("no")
  }
  // SQLite answers 1 for NORMAL and 2 for FULL. The second round starts after a received write
  // that failed, and shows that neither setting has stuck.
  for (const _again of [1, 2]) {
    expect(db.writeReceived(waiting)).toEqual([[1]])
    expect(() => db.writeReceived(failing)).toThrow("no")
    expect(db.write(waiting)).toEqual([[2]])
  }
})

describe("a phone that says there is no key", () => {
  const { secrets, spareSecrets } = jest.requireActual<typeof import("../secrets")>("../secrets")
  const secret = "database.records-of-a-day"
  const open = () => openSqlDatabase("records-of-a-day")
  beforeAll(async () => {
    const db = await open()
    db.run("CREATE TABLE note (text)")
    db.close()
  })
  // Tells the old file from a new one by the table made in `beforeAll`: an empty file has none. It
  // closes the file, so that each call has to find the key again.
  const isThere = async () => {
    const db = await open()
    const tables = db.all("SELECT name FROM sqlite_master")
    db.close()
    return tables.length === 1
  }

  test("once, has the file opened by the key in the spare place, and both are whole again", async () => {
    await secrets.remove(secret)
    expect(await isThere()).toBe(true)
    expect(await secrets.read(secret)).toMatch(/^(ab){32}$/)
  })

  test("for good, keeps the file for the day on which it has one", async () => {
    const key = await secrets.read(secret)
    for (const place of [secrets, spareSecrets]) await place.remove(secret)
    // The phone isn't known to be another one, so `keyOf` passes the error on instead of deleting
    // the file. Otherwise the key written back below would open an empty database.
    await expect(open()).rejects.toThrow(KeyNotFoundError)
    await secrets.write(secret, key!)
    expect(await isThere()).toBe(true)
  })

  test("because a backup brought its files from another one, begins anew with the sign-in", async () => {
    const phone = jest.spyOn(device, "uniqueId").mockResolvedValue("old phone")
    const positions = () => openSqlDatabase("positions")
    // Opening is what notes "old phone" beside each file; the comparison with "new phone" later
    // depends on it.
    for (const db of [await open(), await positions()]) db.close()
    for (const name of [secret, "database.positions"])
      for (const place of [secrets, spareSecrets]) await place.remove(name)
    // An iPhone's backup doesn't contain this storage.
    await AsyncStorage.clear()
    await storage.write("login", "YES")
    phone.mockResolvedValue("new phone")
    expect(await isThere()).toBe(false)
    expect(await storage.read("login")).toBeNull()
    // The second file may be opened only days later.
    expect(await isThere()).toBe(false)
    // Each file has its own note of the phone. Replacing the first file left this one's at "old
    // phone", so it is still recognised as foreign and begun anew.
    await expect(positions()).resolves.toBeDefined()
  })
})
