import { File } from "expo-file-system"
import { defaultDatabaseDirectory, deleteDatabaseSync, openDatabaseSync } from "expo-sqlite"
import { reportError } from "../crash-reporter"
import { device } from "../device"
import { storage } from "../storage"
import { newKey, storedKey } from "./file-key"
import { madeOnce } from "./made-once"
import { transactions } from "./transactions"
import type { SqlDatabase, SqlValue } from "./types"

const pathOf = (fileName: string) => `${defaultDatabaseDirectory}/${fileName}`
const fileAt = (fileName: string) => new File(`file://${encodeURI(pathOf(fileName))}`)
const isStored = (fileName: string) => fileAt(fileName).exists

/**
 * Encrypts a file of an older version. The old file is deleted last: after an interruption, the next start
 * repeats all of this.
 */
const encrypt = (plainName: string, fileName: string, key: string) => {
  if (isStored(fileName)) deleteDatabaseSync(fileName)
  const plain = openDatabaseSync(plainName)
  const version = plain.getFirstSync<{ user_version: number }>("PRAGMA user_version")?.user_version ?? 0
  plain.execSync(`
    ATTACH DATABASE '${pathOf(fileName).replaceAll("'", "''")}' AS encrypted KEY "x'${key}'";
    SELECT sqlcipher_export('encrypted');
    PRAGMA encrypted.user_version = ${version};
    DETACH DATABASE encrypted;
  `)
  plain.closeSync()
  deleteDatabaseSync(plainName)
}

/** The file that names the phone of a database. A backup contains both files, but never the key. */
const homeOf = (fileName: string) => fileAt(`${fileName}.phone`)
// A phone that was just switched on may not give its id yet.
const thisPhone = () => device.uniqueId().catch(() => "")

const noteHome = async (fileName: string) => {
  const [home, phone] = [homeOf(fileName), await thisPhone()]
  if (phone && !(home.exists && home.textSync() === phone)) home.write(phone)
}

/**
 * The key of an existing file. A file that a backup brought from another phone can never be read: it is
 * deleted, and a new key is made.
 */
const keyOf = async (fileName: string, secret: string) => {
  try {
    return await storedKey(secret)
  } catch (error) {
    const [home, phone] = [homeOf(fileName), await thisPhone()]
    if (!phone || !home.exists || home.textSync() === phone) throw error
    deleteDatabaseSync(fileName)
    // The sign-in came with the backup, but its records are lost: the representative has to sign in again.
    await storage.remove("login")
    return newKey(secret)
  }
}

/** The file holds tokens, so it is encrypted. Its key never leaves protected storage. */
export const openSqlDatabase = async (name: string): Promise<SqlDatabase> => {
  const [plainName, fileName, secret] = [`${name}.db`, `${name}.encrypted.db`, `database.${name}`]
  const isPlain = isStored(plainName)
  const key = isStored(fileName) && !isPlain ? await keyOf(fileName, secret) : await newKey(secret)
  if (isPlain) encrypt(plainName, fileName, key)

  const database = openDatabaseSync(fileName)
  try {
    // Commits must survive even an empty battery, hence the full synchronisation. During a restart, the
    // previous run may still be writing: wait for it.
    database.execSync(`
      PRAGMA key = "x'${key}'";
      PRAGMA busy_timeout = 5000;
      PRAGMA journal_mode = WAL;
      PRAGMA synchronous = FULL;
    `)
  } catch (error) {
    // The next attempt has to find the file closed.
    database.closeSync()
    throw error
  }
  await noteHome(fileName).catch((error) => reportError("noting the phone of the database", error))
  const prepared = madeOnce((sql: string) => database.prepareSync(sql))
  const run: SqlDatabase["run"] = (sql, values = []) => prepared(sql).executeSync([...values]).changes
  return {
    run,
    all: (sql, values = []) => {
      // The library types rows as objects, yet raw ones are lists of values.
      return prepared(sql)
        .executeForRawResultSync([...values])
        .getAllSync() as unknown as SqlValue[][]
    },
    transaction: transactions(run),
    // Never as a prepared statement: SQLite executes this pragma when it is prepared, not when it is run.
    waitForDisk: (isWaiting) => database.execSync(`PRAGMA synchronous = ${isWaiting ? "FULL" : "NORMAL"}`),
    flushed: async () => {},
    close: () => database.closeSync(),
  }
}
