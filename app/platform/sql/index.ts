import { getRandomBytes } from "expo-crypto"
import { File } from "expo-file-system"
import { defaultDatabaseDirectory, deleteDatabaseSync, openDatabaseSync } from "expo-sqlite"
import { reportError } from "../crash-reporter"
import { secrets } from "../secrets"
import { madeOnce } from "./made-once"
import { transactions } from "./transactions"
import type { SqlDatabase, SqlValue } from "./types"

const pathOf = (fileName: string) => `${defaultDatabaseDirectory}/${fileName}`
const isStored = (fileName: string) => new File(`file://${encodeURI(pathOf(fileName))}`).exists

/** The file holds tokens, so it is encrypted. Its key never leaves protected storage. */
const keyFor = async (name: string, fileName: string) => {
  const secret = `database.${name}`
  const kept = await secrets.read(secret)
  if (kept) return kept
  if (isStored(fileName)) {
    // A backup brings the file to another phone, but never the key: nobody can read it any more.
    reportError("opening the local database", new Error("Its key is gone: starting with an empty one"))
    deleteDatabaseSync(fileName)
  }
  const key = Array.from(getRandomBytes(32), (byte) => byte.toString(16).padStart(2, "0")).join("")
  await secrets.write(secret, key)
  return key
}

/** Takes over a file from before the encryption. It goes last: whatever interrupts this, the next start repeats it. */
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

export const openSqlDatabase = async (name: string): Promise<SqlDatabase> => {
  const [plainName, fileName] = [`${name}.db`, `${name}.encrypted.db`]
  const key = await keyFor(name, fileName)
  if (isStored(plainName)) encrypt(plainName, fileName, key)

  const database = openDatabaseSync(fileName)
  // What is committed must survive even an empty battery, hence the full synchronisation. And while the application
  // starts anew, the run that ends may still be writing: that is waited for.
  database.execSync(`
    PRAGMA key = "x'${key}'";
    PRAGMA busy_timeout = 5000;
    PRAGMA journal_mode = WAL;
    PRAGMA synchronous = FULL;
  `)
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
    flushed: async () => {},
    close: () => database.closeSync(),
  }
}
