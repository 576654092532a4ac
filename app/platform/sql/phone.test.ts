import { openSqlDatabase } from "."

jest.mock("expo", () => ({
  requireNativeModule: () => jest.requireActual<typeof import("./testing")>("./testing").nativePart(),
}))
jest.mock("expo-file-system", () => ({
  File: class {
    exists: boolean
    constructor(address: string) {
      this.exists = jest.requireActual<typeof import("node:fs")>("node:fs").existsSync(new URL(address))
    }
  },
}))
jest.mock("expo-crypto", () => ({ getRandomBytes: (count: number) => new Uint8Array(count).fill(171) }))

// The package looks for a developer's tools, and says that there are none.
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

test("a file whose key is gone gives way to an empty one", async () => {
  const { secrets } = jest.requireActual<typeof import("../secrets")>("../secrets")
  const db = await openSqlDatabase("lost")
  db.run("CREATE TABLE client (id INTEGER)")
  db.close()
  expect(await secrets.read("database.lost")).toMatch(/^(ab){32}$/)

  await secrets.remove("database.lost")
  expect((await openSqlDatabase("lost")).all("SELECT * FROM sqlite_master")).toEqual([])
})
