import { plainCopy } from "../database/engine/records"
import type { Database, ValuesOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, written } from "../database/records"
import { type KeptPhoto, keptFilesIn } from "../utils/kept-files"
import { dropFiles } from "./kept-files-helper"

const _id = recordIds.BEFORE_AFTER_ID
export type PhotoList = "start_media" | "end_media"
type Draft = Pick<ValuesOf<"BeforeAfter">, "start_photo_time" | "end_photo_time" | "caption">

/** Deletes the task with its photos, as part of a transaction. Returns the addresses of their files. */
export const removeBeforeAfter = (db: Database) => {
  const photos = db.textsWith("kept:", ["BeforeAfter"]).flatMap(keptFilesIn)
  db.deleteAll("BeforeAfter")
  return photos
}

/**
 * The before-and-after task in progress: one record for its times and caption, and one for each photo. Holds
 * no state: make one where you need it.
 */
export class BeforeAfterHelper {
  async getFromBeforeAfter() {
    const draft = database().get("BeforeAfter", _id)
    return draft && plainCopy(draft)
  }

  async getAllMedia(): Promise<Record<PhotoList, KeptPhoto[]>> {
    const photos = database().list("BeforeAfter", "_id != $0", _id)
    const inList = (list: PhotoList) =>
      photos.map((photo) => photo[list]).flatMap((photo): KeptPhoto[] => (photo ? [JSON.parse(photo)] : []))
    return { start_media: inList("start_media"), end_media: inList("end_media") }
  }

  addOrUpdateBeforeAfter(changes: Draft) {
    return written((db) => db.save("BeforeAfter", { _id, ...changes }))
  }

  addMedia(photo: KeptPhoto, list: PhotoList, changes: Draft) {
    return written((db) => {
      db.save("BeforeAfter", { _id: photo._id, [list]: JSON.stringify(photo) })
      db.save("BeforeAfter", { _id, ...changes })
    })
  }

  deleteMediaById(photoId: string, changes: Draft) {
    return written((db) => {
      db.delete("BeforeAfter", photoId)
      db.save("BeforeAfter", { _id, ...changes })
    })
  }

  /** Deletes the task with its photos and their files. */
  async clearBeforeAfterData() {
    await dropFiles(await written(removeBeforeAfter))
  }
}
