import { DB } from "../database"
import { database } from "../database/records"
import { schemas } from "../database/schemas"
import { reporting } from "../utils/failures"
import { deleteKeptFile, keptFilesIn, listKeptFiles } from "../utils/kept-files"

type SchemaName = keyof typeof schemas

// A company has these by the ten thousand. They come from the back office, so none names a file of this phone.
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

/** Deletes those of the files that no record names. One that two writes share goes with the last of them. */
export const dropFiles = (addresses: readonly string[]) =>
  reporting("deleting files", async () => {
    if (addresses.length === 0) return
    const named = new Set(database().textsWith("kept:", ownRecords).flatMap(keptFilesIn))
    for (const address of addresses) if (!named.has(address)) await deleteKeptFile(address)
  })

/**
 * Deletes what an earlier run left behind: a photo that nobody wanted after all, one that was sent just before the phone
 * died, those of somebody who has signed out. To be called before anybody can keep a file that no record names yet.
 */
export const sweepFiles = () =>
  reporting("looking for old files", async () => {
    // Records that were put aside name files too, and nobody can read which.
    if (!(await DB.hasRecordsAside())) await dropFiles(await listKeptFiles())
  })
