import { written } from "../database/records"

/** The files of the products. Holds no state: make one where you need it. */
export class MediaHelper {
  /** No file counts as opened any more. */
  async resetMedia() {
    await written((db) => db.updateAll("MediaMeta", { clicked: 0 }, "clicked > 0"))
    return true
  }
}
