import { plainCopy } from "../database/engine/records"
import type { Database, RecordOf } from "../database/engine/types"
import { database, written } from "../database/records"
import { downloadFile, isDownloadable, isDownloaded } from "../utils/media-folder"
import { attempt } from "./attempt"
import { VisitHelper } from "./visit-helper"

export type ProductFile = RecordOf<"MediaMeta">
export type AssignedProduct = Pick<
  RecordOf<"Product">,
  "_id" | "name" | "local_name" | "product_img" | "assigned_media"
>

/** Sets the number of openings of all files to 0, as part of a transaction. */
export const forgetClicks = (db: Database) => db.updateAll("MediaMeta", { clicked: 0 }, "clicked > 0")

/** The files of the products. Holds no state: make one where you need it. */
export class MediaHelper {
  /** The products assigned to the visited client, in the client's order; none without a visit. */
  getAssignedProducts(): Promise<AssignedProduct[]> {
    return attempt(async () => {
      const ids = (await new VisitHelper().getCurrentVisit())?.assigned_products ?? []
      const fields = ["_id", "name", "local_name", "product_img", "assigned_media"] as const
      const products = database().select("Product", fields, "_id IN $0", ids)
      const byId = new Map(products.map((product) => [product._id, plainCopy(product)]))
      return ids.flatMap((id) => byId.get(id) ?? [])
    }, [])
  }

  /** Downloads the files, one after the other. Returns those that failed: their earlier copies stay. */
  async saveMediaToStorage(
    files: readonly ProductFile[],
    progress: (mediaId: string, ratio: number) => void,
  ) {
    const failed: ProductFile[] = []
    for (const file of files) {
      const { _id, name, url } = file
      if (!url || !isDownloadable(url)) continue
      progress(_id, 0)
      try {
        const path = await downloadFile({ _id, name, url }, (ratio) => progress(_id, ratio))
        await written((db) => db.save("MediaMeta", { _id, path }))
      } catch {
        failed.push(file)
      }
    }
    return failed
  }

  /**
   * Whether the phone still has its copy of the file. If not, clears the path, so that it's downloaded again.
   */
  async isStillHere({ _id, path }: ProductFile) {
    if (path && (await isDownloaded(path))) return true
    await written((db) => db.save("MediaMeta", { _id, path: null }))
    return false
  }

  /** Counts how often a file was opened since the last end of a visit. */
  clickItem(_id: string) {
    return written((db) =>
      db.save("MediaMeta", { _id, clicked: (db.get("MediaMeta", _id)?.clicked ?? 0) + 1 }),
    )
  }

  async resetMedia() {
    await written(forgetClicks)
    return true
  }
}
