import type { RecordOf, ValuesOf } from "../../database/engine/types"
import { database } from "../../database/records"
import { env } from "../../env"
import { reportError } from "../../platform/crash-reporter"

/** A write that waits for the back office. */
export type QueuedRequest = ValuesOf<"UnSynced"> & { readonly sync_id: string }

/** Makes the queued request of a body that is not sent directly. The path is one of the sales base. */
export const formatRequestToRealm = (
  payload: { readonly sync_id: string },
  path: string,
  type: string,
  method = "post",
): QueuedRequest => ({
  sync_id: payload.sync_id,
  payload: JSON.stringify(payload),
  params: "{}",
  method,
  type,
  url: `${env.VURODEZI_URL}/${path}`,
  responseData: "{}",
  time: Date.now(),
})

/** Kept and sent, but not shown: nobody can do anything about them. */
const internalTypes = ["events-log", "media-storage"]

/** Storage must not fail its callers in the middle of their own work: they look whether the answer is true. */
async function answering<Value>(work: () => Value): Promise<Value | Error> {
  try {
    return work()
  } catch (error) {
    return error instanceof Error ? error : new Error(String(error))
  }
}

/** Where unsent writes and their files wait. The transport knows only this part of the queue, not its replay. */
export class QueueStorage {
  /** A write that already waits stays as it was first stored. */
  async addUnsyncedRequest(request: QueuedRequest) {
    const answer = await answering(() => {
      const db = database()
      db.write(() => {
        if (!db.get("UnSynced", request.sync_id)) db.save("UnSynced", request)
      })
      return true as const
    })
    if (answer !== true) reportError("error in addUnsyncedRequest", answer)
    return answer
  }

  /** Stores the files of a write. Fails when it can't, so that the write isn't queued without them. */
  async addMediaToUnsynced(media: readonly LocalMedia[], syncId: string) {
    try {
      database().saveAll(
        "UnsyncedMedia",
        media.map((file) => ({
          _id: file._id,
          payload: JSON.stringify(file),
          module_media_id: syncId,
          time: Number(file.time) || Date.now(),
        })),
      )
      return true as const
    } catch (error) {
      reportError("error in addMediaToUnsynced", error)
      throw new Error(error instanceof Error ? error.message : String(error))
    }
  }

  /** Changes a write that still waits; one that was sent meanwhile doesn't come back. */
  updateUnsyncedRequestData(syncId: string, changes: ValuesOf<"UnSynced">) {
    return answering(() => {
      const db = database()
      db.write(() => {
        if (db.get("UnSynced", syncId)) db.save("UnSynced", { ...changes, sync_id: syncId })
      })
      return true as const
    })
  }

  getUnsyncedRequest(syncId: string) {
    return answering(() => database().get("UnSynced", syncId) ?? null)
  }

  removeUnsyncedRequest(syncId: string) {
    return answering(() => {
      database().delete("UnSynced", syncId)
      return true as const
    })
  }

  deleteRequestBySyncId(syncId: string) {
    return this.removeUnsyncedRequest(syncId)
  }

  deleteUnSyncSchema() {
    return answering(() => {
      database().deleteAll("UnSynced")
      return true as const
    })
  }

  /** Everything that the replay sends, oldest first. */
  getAllUnSyncedRequests(): Promise<RecordOf<"UnSynced">[] | Error> {
    return answering(() =>
      database()
        .list("UnSynced")
        .sorted("time")
        .toArray()
        .filter(({ sync_id, time, payload }) => sync_id && time && payload),
    )
  }

  /** What a user sees of the queue, and what a support log holds. */
  async getAllUnsyncedRequestsFromRealm() {
    const requests = await this.getAllUnSyncedRequests()
    return requests instanceof Error ? requests : requests.filter(({ type }) => !internalTypes.includes(type))
  }

  thereIsUnsyncedRequests() {
    return answering(() => database().list("UnSynced").length > 0)
  }

  /** Calls back for each write that joins or leaves the queue, not for one that changes in it. */
  async listenToRealmChanges(changed: () => void) {
    database().onChange("UnSynced", ({ insertions, deletions }) => {
      for (let count = insertions.length + deletions.length; count > 0; count--) changed()
    })
  }
}

/** A picture or file as the camera or the document picker hands it out. */
export type LocalMedia = { readonly _id: string; readonly time?: number | string | null }
