import { sweepFiles } from "../helpers/kept-files-helper"
import { files } from "../platform/files"
import { openSqlDatabase } from "../platform/sql"
import { openSqlFile } from "../platform/sql/testing"
import { KeyNotFoundError, type SqlDatabase } from "../platform/sql/types"
import { storage } from "../platform/storage"
import { keepFile, listKeptFiles } from "../utils/kept-files"
import { DB } from "."

const databases = new Map<string, SqlDatabase>()
let isLocked = false
jest.mock("../platform/sql", () => ({ openSqlDatabase: jest.fn() }))
jest.mocked(openSqlDatabase).mockImplementation(async (name) => {
  if (isLocked && databases.has(name)) throw new KeyNotFoundError("There is no key")
  const file = databases.get(name) ?? { ...openSqlFile(":memory:"), close() {} }
  databases.set(name, file)
  return file
})

/** The next start of the application. */
const restart = () => {
  Object.assign(DB, { realm: undefined, opening: undefined })
  return DB.open()
}

test("records without their key are told of and kept; whoever starts without them has his own from then on", async () => {
  await DB.open()
  DB.get()?.save("Tag", { _id: "old", tag: "", type: "" })

  isLocked = true
  await expect(restart()).rejects.toMatchObject({ reason: "locked" })
  expect(DB.get()).toBeUndefined()
  isLocked = false
  await DB.open()
  expect(DB.get()?.list("Tag").length).toBe(1)

  isLocked = true
  await expect(restart()).rejects.toThrow("There is no key")
  // A full phone can't create the new database: the old one stays in use, and can be read again later.
  jest.mocked(openSqlDatabase).mockRejectedValueOnce(new Error("database or disk is full"))
  await expect(DB.startAfresh()).rejects.toMatchObject({ reason: "full" })
  isLocked = false
  await restart()
  expect(DB.get()?.list("Tag").length).toBe(1)

  isLocked = true
  await expect(restart()).rejects.toThrow()
  await storage.write("login", "YES")
  const photo = await keepFile(await files.download("data:image/jpeg;base64,AAAA", "taken.jpg"))
  await DB.startAfresh()
  await sweepFiles()
  expect(await listKeptFiles()).toEqual([photo])
  expect([DB.get()?.list("Tag").length, await storage.read("login")]).toEqual([0, null])
  isLocked = false
  await restart()
  expect([DB.get()?.list("Tag").length, databases.size]).toEqual([0, 2])
})
