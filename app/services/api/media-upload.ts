import { reportError } from "../../platform/crash-reporter"
import { device } from "../../platform/device"
import { fileKindOf } from "../../utils/file-kinds"
import { generateUUID } from "../../utils/ids"
import { bytesOf } from "../../utils/kept-files"
import type { ReceivedMedia } from "./models/media"
import { getGeneralApiProblem, type Problem } from "./problem"
import { badData, type Connection, ok, send } from "./runner"
import { putSignedUrl } from "./transport/signed-upload"
import { UploadError } from "./upload-error"

/** A picture or document as the camera, the document picker or the signature pad hands it out. */
export type LocalFile = {
  /** The MIME type. A file without one is a picture. */
  readonly type?: string | null
  /** The address of a kept file. Older records have the content as base64 text, mostly as a data address. */
  readonly uri: string
  readonly name?: string | null
  readonly time?: number | string | null
}

/** What the media storage knows of a file; `_id` takes the file's place in the record that refers to it. */
export type StoredMedia = ReceivedMedia & { signedUrl: string; mime_type: string }

export type UploadProgress = (
  /** How much of the file has arrived, from 0 to 1. */
  fraction: number,
  data: StoredMedia | { error: string } | null,
  state: "Init" | "InProgress" | "Success" | "Error",
) => void

/** Registers a file with the back office, then puts its bytes where the answer says. */
export async function storeFile(api: Connection, file: LocalFile, progress: UploadProgress = () => {}) {
  // Each attempt registers the file anew, since the signed address of an earlier one has expired.
  const id = generateUUID()
  progress(0, null, "Init")
  // Throws if the file is gone: as a network failure, the upload would be repeated for ever.
  const content = await bytesOf(file.uri)
  const response = await send(api, {
    method: "post",
    path: "/media-storage",
    query: { ...description(file), media_id: id, time: file.time || Date.now() },
    body: { sync_id: id },
    timeout: 120_000,
  })
  const { problem, status, originalError } = response
  if (!response.ok) {
    const message = originalError instanceof Error ? originalError.message : ""
    progress(0.5, { error: `media error: ${problem} - ${message}` }, "Error")
    // A lost network or an expired token is no error that a developer could fix.
    if (problem !== "NETWORK_ERROR" && status !== 401)
      reportError("error in media-storage endPoint", originalError)
    return getGeneralApiProblem(response)
  }

  const media = response.data as StoredMedia | undefined
  if (!media?.signedUrl) {
    progress(0.5, { error: "The media storage gave no address" }, "Error")
    return badData()
  }
  progress(0.5, media, "InProgress")
  try {
    await putSignedUrl(media.signedUrl, content, { "Content-type": media.mime_type })
  } catch (error) {
    progress(0.5, { error: `error in putSignedUrl: ${error}` }, "Error")
    const problem: Problem = { kind: "rejected" }
    return error instanceof UploadError ? problem : { ...problem, temporary: true }
  }
  progress(1, media, "Success")
  return ok({ media })
}

/** The file's description for the media storage. */
function description({ type, uri, name }: LocalFile) {
  if (type && !type.includes("image")) {
    const kind = fileKindOf(type, name)
    const fileName = name && kind && !name.includes(".") ? `${name}.${kind}` : name
    return {
      type_name: "FileAttachment",
      file_name: fileName,
      mediaType: kind,
      mime_type: type,
      contentType: type,
    }
  }
  const extension = device.platform === "ios" ? "jpg" : pictureExtension(type, uri)
  const mimeType = `image/${extension}`
  return {
    type_name: "ImageAttachment",
    file_name: `${name || "orvanta"}.${extension}`,
    mediaType: "image",
    mime_type: mimeType,
    contentType: mimeType,
  }
}

const pictureExtension = (type: string | null | undefined, uri: string) =>
  type?.split("/")[1] || /^(?:data:[^/]*\/|kept:.*\.)([^/;]+)/.exec(uri)?.[1] || "jpg"
