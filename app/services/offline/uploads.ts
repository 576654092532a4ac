import { database, written } from "../../database/records"
import { dropFiles } from "../../helpers/kept-files-helper"
import { reportError } from "../../platform/crash-reporter"
import { dataAddressOf, keptFilesIn } from "../../utils/kept-files"
import { isRecent } from "../../utils/recent"
import { mediaCalls } from "../api/calls/media"
import { DEFAULT_API_CONFIG } from "../api/config"
import { type LocalFile, storeFile } from "../api/media-upload"
import { queueApi } from "../api/transport/signed-requests"
import { UploadError } from "../api/upload-error"
import { type Body, isObject, type Place } from "./local-files"
import { HeldBack, isGivenUp } from "./order"
import { filePauses } from "./pauses"
import { removeFiles } from "./queue-storage"
import { UnsyncedMediaHelper } from "./unsynced-media-helper"

type File = Place["file"]
const isText = (name: unknown) => typeof name === "string"
/** What identifies a file among the others of its write. */
const nameOf = (file: File) => (isObject(file) ? (file._id ?? file.uri) : file)

const api = { config: DEFAULT_API_CONFIG, transportClient: queueApi }

/**
 * How often the write is stored with the files uploaded so far: not after each picture on a fast network, but
 * often enough that an interrupted upload doesn't begin anew.
 */
const notedAfterMs = 2000
/** Writes of an older version hold pictures as text. Such a long body is slow to store: do it only once. */
const heavy = 200_000

/**
 * Uploads the files of a waiting write one after the other, and puts the server's ids and addresses into the
 * stored body. Returns a function that completes a body with the content of refused files, which the back
 * office takes instead. If a file has to be tried again, this throws the first failure.
 */
export async function uploadFiles(syncId: string, placesIn: (body: Body) => Place[]) {
  const stored = () =>
    database().select("UnSynced", ["payload"], "sync_id == $0", syncId).at(0)?.payload ?? "{}"
  let text = stored()
  let body: Body = JSON.parse(text)
  const files = new Map(placesIn(body).map((place) => [nameOf(place.file), place]))

  /** The uploaded id or address, by each file's name. */
  const results = new Map<unknown, unknown>()
  const fill = (target: Body, values: ReadonlyMap<unknown, unknown>) => {
    for (const { file, put } of placesIn(target)) if (values.has(nameOf(file))) put(values.get(nameOf(file)))
  }
  const store = () =>
    written((db) => {
      // The write may have been changed during the upload: the change stays.
      const now = stored()
      if (now === "{}") return
      if (now !== text) body = JSON.parse(now)
      fill(body, results)
      text = JSON.stringify(body)
      db.save("UnSynced", { sync_id: syncId, payload: text })
      // Only now: until the body names the server's copy, it needs the phone's.
      sent.push(...removeFiles(db, "_id IN $0", [...results.keys()].filter(isText)))
    })

  const isHopeless = () => {
    const write = database().get("UnSynced", syncId)
    return write !== undefined && isGivenUp(write)
  }

  /** The addresses of the uploaded files on the phone, where they can be deleted now. */
  const sent: string[] = []
  const untaken = new Map<unknown, string>()
  let failure: HeldBack | undefined
  const startedAt = Date.now()
  let notedAt = startedAt
  for (const [name, place] of files) {
    const { file } = place
    try {
      results.set(name, await upload(place))
      sent.push(...keptFilesIn(JSON.stringify(file)))
    } catch (error) {
      const { message, reason } = error instanceof UploadError ? error : new UploadError(String(error))
      const isUntaken = isObject(file)
        ? place.canBeText && (reason === "failed" || isHopeless())
        : reason === "refused"
      if (isUntaken) {
        const address = isObject(file) ? `${file.uri}` : file
        untaken.set(name, await dataAddressOf(address).catch(() => ""))
        continue
      }
      failure ??= new HeldBack(
        `A file can't be uploaded: ${message}`,
        reason === "unreached" ? "network" : undefined,
      )
      if (isObject(file))
        results.set(name, { ...file, done: false, status: "Error", mediaId: "", error: message })
    }
    if (text.length > heavy || isRecent(notedAt, notedAfterMs)) continue
    await store()
    notedAt = Date.now()
  }
  if (results.size > 0) await store()
  await dropFiles(sent)
  if (failure) {
    filePauses.begin(syncId, startedAt, isHopeless() ? "refused" : "hopeful")
    throw failure
  }
  // Only after an upload: a refused write without files left to upload keeps its pause.
  if (files.size > 0) filePauses.end(syncId)
  return (complete: Body) => fill(complete, untaken)
}

const followers = new Map<string, (fraction: number) => void>()
/** Reports the upload progress of a file, from 0 to 1. Returns a function that ends the reports. */
export const followUpload = (fileId: string, tell: (fraction: number) => void) => {
  followers.set(fileId, tell)
  return () => followers.delete(fileId)
}

/** Returns what replaces the file in its body: the address of a picture, the id of any other file. */
async function upload({ file, isOfShelf }: Place) {
  if (!isObject(file)) {
    const { uploadImage, uploadImageToAmmazonS3 } = mediaCalls
    return (await (isOfShelf ? uploadImageToAmmazonS3 : uploadImage)(api, file)).imgUrl
  }

  const content = (file._id && (await UnsyncedMediaHelper.getMediaPayloadById(file._id))) || file
  if (!isFile(content)) throw new UploadError("A file is no longer on this phone")
  if (content === file && file._id) reportError("old media", file._id)
  let problem = ""
  const answer = await storeFile(api, content, (fraction, data) => {
    followers.get(file._id ?? "")?.(fraction)
    if (data && "error" in data) problem = data.error
  })
  if (answer.kind === "ok") return answer.media._id
  throw new UploadError(problem, answer.temporary ? "unreached" : "failed")
}

const isFile = (content: unknown): content is LocalFile & Body =>
  isObject(content) && typeof content.uri === "string"
