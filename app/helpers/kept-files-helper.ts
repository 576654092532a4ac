import { DB } from "../database"
import { database } from "../database/records"
import { schemas } from "../database/schemas"
import { reporting } from "../utils/failures"
import { deleteKeptFile, keptFilesIn, listKeptFiles } from "../utils/kept-files"

type SchemaName = keyof typeof schemas

// A company can have tens of thousands of these records. They come from the back office, so none of them
// refers to a file on this phone.
const masterData = [
  "Client",
  "Product",
  "ProductVariant",
  "PricesListItem",
  "WorkOrder",
  "Asset",
  "AssetUnit",
]
const ownRecords = Object.keys(schemas).filter((name) => !masterData.includes(name)) as SchemaName[]

/** Deletes those of the files to which no record refers: two writes can share a file. */
export const dropFiles = (addresses: readonly string[]) =>
  reporting("deleting files", async () => {
    if (addresses.length === 0) return
    const named = new Set(database().textsWith("kept:", ownRecords).flatMap(keptFilesIn))
    for (const address of addresses) if (!named.has(address)) await deleteKeptFile(address)
  })

/**
 * Deletes files that an earlier run has left behind: discarded photos, photos that were sent just before the
 * application ended, and files of an account that has signed out. Call it before the user can add a file to
 * which no record refers yet.
 */
export const sweepFiles = () =>
  reporting("looking for old files", async () => {
    // An older database that can't be opened may refer to any of the files: then keep them all.
    if (!(await DB.hasRecordsAside())) await dropFiles(await listKeptFiles())
  })
