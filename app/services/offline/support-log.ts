import { dataAddressOf, keptFilesIn } from "../../utils/kept-files"
import { addHeadersToRequest } from "../api/transport/headers"
import type { Body } from "./local-files"
import type { QueuedRequest } from "./queue-storage"
import { UnsyncedMediaHelper } from "./unsynced-media-helper"

/** A waiting request for the support: with the content of its files, and without the token. */
export async function supportLogOf({ sync_id, payload, url, method, type }: QueuedRequest) {
  const body: Body = JSON.parse(await withPictures(payload || "{}"))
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

/** The content of a file, since its address is useless elsewhere. If the file is gone, the address stays. */
const readable = (address: string) => dataAddressOf(address).catch(() => address)

async function withPictures(text: string) {
  let readableText = text
  for (const address of keptFilesIn(text))
    readableText = readableText.replace(address, await readable(address))
  return readableText
}

async function withContent(file: Body) {
  const { uri } = file
  return typeof uri === "string" ? { ...file, uri: await readable(uri) } : file
}
