import { WrongRecordError } from "../database/engine/tables"
import type { Database } from "../database/engine/types"
import { database } from "../database/records"
import { reportError } from "../platform/crash-reporter"

/** A full disk or a closed database is no fault of the record: then nothing more can be stored at all. */
const isFaultOfRecord = (error: unknown) =>
  error instanceof WrongRecordError || error instanceof TypeError || error instanceof RangeError

const nameOf = (record: unknown) => {
  const { _id, client_id = _id, id = client_id } = Object(record)
  return String(id)
}

type Save<Item> = (db: Database, records: readonly Item[]) => void

/** One by one, inside a transaction that does more. */
export const saveEach = <Item>(db: Database, records: readonly Item[], save: Save<Item>) => {
  for (const record of records) {
    try {
      db.write(() => save(db, [record]))
    } catch (error) {
      if (!isFaultOfRecord(error)) throw error
      reportError(`storing the received record ${nameOf(record)}`, error)
    }
  }
}

/** A company's records come in hundreds of pages. Only the pull's mark, written behind them, waits for the disk. */
const stored = async (work: (db: Database) => void) => {
  const db = database()
  db.writeReceived(() => work(db))
  await db.flushed()
}

/**
 * Stores what the back office sent, all of it in one transaction. A record that can't be stored keeps no other away: it
 * is reported, and the phone goes on with the older one.
 *
 *   storeReceived(taxes, (db, some) => db.saveAll("SalesTax", some))
 *
 * `save` may be called again with each record alone. What it must work out of a record belongs into it, too.
 */
export const storeReceived = async <Item>(records: readonly Item[], save: Save<Item>) => {
  try {
    await stored((db) => save(db, records))
  } catch (error) {
    if (!isFaultOfRecord(error)) throw error
    await stored((db) => saveEach(db, records, save))
  }
}
