import { device } from "../../platform/device"
import { files } from "../../platform/files"
import { addHeadersToRequest } from "../api/transport/headers"
import type { Body } from "./local-files"
import type { QueuedRequest } from "./queue-storage"
import { UnsyncedMediaHelper } from "./unsynced-media-helper"

/** A waiting request as the support wants to see it: with its files, and without what would let somebody in. */
export async function supportLogOf({ sync_id, payload, url, method, type }: QueuedRequest) {
  const body: Body = JSON.parse(payload || "{}")
  const media = await UnsyncedMediaHelper.getMediaOf(sync_id)
  const collection = Array.isArray(body.media_collection) ? body.media_collection : []
  const { Authorization: _token, ...headers } = await addHeadersToRequest({})
  return {
    data: {
      payload: media.length
        ? { ...body, media_collection: [...collection, ...(await Promise.all(media.map(withContent)))] }
        : body,
      meta_data: { endPoint: url, method, requestType: type },
    },
    headers,
  }
}

const dataPrefix = "data:image/jpeg;base64"

/** On iOS a picture may be stored as the path of its file, which says nothing elsewhere. */
async function withContent(file: Body) {
  const { uri } = file
  if (device.platform !== "ios" || typeof uri !== "string" || !uri || uri.startsWith(dataPrefix)) return file
  const content = await files.readAsBase64(uri).catch(() => null)
  return content === null ? file : { ...file, uri: `${dataPrefix},${content}` }
}
