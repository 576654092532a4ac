import type { ValuesOf } from "../../database/engine/types"
import { database, written } from "../../database/records"
import { reporting } from "../../utils/failures"
import { type Body, isObject } from "./local-files"

/** The files that must be uploaded before their write can be sent. */
export const UnsyncedMediaHelper = {
  /** Anything but true means that the file isn't stored. */
  addMedia(media: ValuesOf<"UnsyncedMedia">) {
    return reporting("error in addMedia", async () => {
      await written((db) => db.save("UnsyncedMedia", media))
      return true as const
    })
  },

  /** The file as it was picked, or null when it no longer waits. */
  getMediaPayloadById(id: string): Promise<unknown> {
    return reporting("error in getMediaPayloadById", () => {
      const media = database().get("UnsyncedMedia", id)
      return media ? JSON.parse(media.payload) : null
    })
  },

  /** The files of one write. One that can't be read is left out. */
  async getMediaOf(ownerId: string): Promise<Body[]> {
    const files = database().select("UnsyncedMedia", ["payload"], "module_media_id == $0", ownerId)
    return files.map(({ payload }) => parsed(payload)).filter(isObject)
  },

  async removeMediaById(id: string) {
    await reporting("error in removeMediaById", () => database().delete("UnsyncedMedia", id))
  },

  async resetByModuleMediaId(ownerId: string) {
    try {
      database().deleteAll("UnsyncedMedia", "module_media_id == $0", ownerId)
    } catch {
      // A file that stays only takes up storage, and the next reset deletes it.
    }
  },
}

function parsed(payload: string): unknown {
  try {
    return JSON.parse(payload)
  } catch {
    return undefined
  }
}
