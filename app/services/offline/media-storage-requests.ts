import { database } from "../../database/records"
import { attempt } from "../../helpers/attempt"
import { storableResult } from "../api/transport/http-client"
import { queueApi } from "../api/transport/signed-requests"
import { putSignedUrl } from "../api/transport/signed-upload"
import { QueueStorage } from "./queue-storage"

type Registered = { readonly _id: string; readonly signedUrl: string; readonly mime_type: string }

/**
 * Sends an owner's files that wait in the queue as requests of type "media-storage", which the replay skips.
 * Returns the ids of the stored files.
 */
export const syncMediaStorage = (ownerId: string) =>
  attempt(async () => {
    const ofOwner = 'type == "media-storage" AND payload CONTAINS $0'
    const stored: string[] = []
    for (const { sync_id } of database().select("UnSynced", ["sync_id"], ofOwner, ownerId)) {
      let media: Registered | undefined
      for (let tries = 0; tries < 3 && !media; tries++) {
        media = await attempt(() => _handleMediaStorage(sync_id, ownerId), undefined)
      }
      if (media) stored.push(media._id)
    }
    return stored
  }, [])

/** Registers a file and uploads its bytes. Returns nothing unless both worked. */
async function _handleMediaStorage(syncId: string, ownerId: string) {
  const queue = new QueueStorage()
  const request = database().get("UnSynced", syncId)
  const { imageBody, ...body } = JSON.parse(request?.payload ?? "{}")
  if (!request || body.module_media_id !== ownerId) return undefined

  const options = { params: JSON.parse(request.params || "{}"), timeout: 1_200_000 }
  const response = await queueApi.post(request.url, { ...body, imageBody }, options)
  if (!response.ok) return undefined
  const media = response.data as Registered
  try {
    await putSignedUrl(media.signedUrl, imageBody, { "Content-type": media.mime_type })
  } catch {
    await queue.updateUnsyncedRequestData(syncId, { responseData: JSON.stringify(storableResult(response)) })
    return undefined
  }
  await queue.removeUnsyncedRequest(syncId)
  return media
}
