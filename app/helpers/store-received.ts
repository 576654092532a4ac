import { WrongRecordError } from "../database/engine/tables"
import type { Database } from "../database/engine/types"
import { written } from "../database/records"
import { reportError } from "../platform/crash-reporter"

/** A full disk or a closed database is no fault of the record: then nothing more can be stored at all. */
const isFaultOfRecord = (error: unknown) =>
  error instanceof WrongRecordError || error instanceof TypeError || error instanceof RangeError

const nameOf = (record: unknown) => {
  const { _id, client_id = _id, id = client_id } = Object(record)
  return String(id)
}

type Save<Item> = (db: Database, records: readonly Item[]) => void

/** The same inside a transaction that does more. */
export const saveReceived = <Item>(db: Database, records: readonly Item[], save: Save<Item>) => {
  const isSaved = (some: readonly Item[], report: (error: unknown) => void) => {
    try {
      db.write(() => save(db, some))
      return true
    } catch (error) {
      if (!isFaultOfRecord(error)) throw error
      report(error)
      return false
    }
  }
  if (isSaved(records, () => {})) return
  for (const record of records)
    isSaved([record], (error) => reportError(`storing the received record ${nameOf(record)}`, error))
}

/**
 * Stores what the back office sent, all of it in one transaction. A record that can't be stored keeps no other away: it
 * is reported, and the phone goes on with the older one.
 *
 *   storeReceived(taxes, (db, some) => db.saveAll("SalesTax", some))
 *
 * `save` may be called again with each record alone. What it must work out of a record belongs into it, too.
 */
export const storeReceived = <Item>(records: readonly Item[], save: Save<Item>) =>
  written((db) => saveReceived(db, records, save))
