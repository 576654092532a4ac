import { database, written } from "../../database/records"
import { dropFiles } from "../../helpers/kept-files-helper"
import { reportError } from "../../platform/crash-reporter"
import { generateUUID } from "../../utils/ids"
import { keptFilesIn } from "../../utils/kept-files"
import { Api } from "../api"
import type { LocalFile } from "../api/media-upload"
import { type Body, type FileReference, isObject, type Place } from "./local-files"
import { HeldBack } from "./order"
import { UnsyncedMediaHelper } from "./unsynced-media-helper"

/** What tells a file from the others of its write. */
const nameOf = (file: Place["file"]) => (isObject(file) ? file._id : file)

/**
 * Uploads what a waiting write still has on the phone, one file after the other since each can be megabytes. Once all
 * were tried, throws what went wrong with the first that didn't go.
 */
export async function uploadFiles(syncId: string, places: (body: Body) => Place[]) {
  const body = (): Body => {
    const [request] = database().select("UnSynced", ["payload"], "sync_id == $0", syncId)
    return request ? JSON.parse(request.payload) : {}
  }
  const sent: string[] = []
  /** In the body as it is stored by now: somebody may have changed the write during the upload. */
  const replace = (file: Place["file"], value: unknown) =>
    written((db) => {
      const changed = body()
      const isSame = (other: Place) => nameOf(other.file) === nameOf(file)
      // Files without an id each get one of their own; after that, a file may well stand in several places.
      const found = places(changed).filter(isSame)
      if (found.length === 0) return
      for (const place of nameOf(file) ? found : found.slice(0, 1)) place.put(value)
      db.save("UnSynced", { sync_id: syncId, payload: JSON.stringify(changed) })
      // Not a moment earlier: until the body names the server's copy, this is the only one that anybody knows.
      if (isObject(value)) return
      const id = (isObject(file) && file._id) || ""
      sent.push(...keptFilesIn(`${JSON.stringify(file)} ${db.get("UnsyncedMedia", id)?.payload}`))
      db.delete("UnsyncedMedia", id)
    })

  const failures = new Map<unknown, Error>()
  const next = () => places(body()).find(({ file }) => !failures.has(nameOf(file)))?.file
  for (let file = next(); file; file = next()) {
    try {
      if (!isObject(file)) await replace(file, (await new Api().uploadImage(file, 120_000)).imgUrl)
      // By its id the media storage knows a file again, so it must be kept before the file leaves.
      else if (!file._id) await replace(file, { ...file, _id: generateUUID() })
      else await replace(file, await storeFile(file, file._id))
    } catch (cause) {
      const error = cause instanceof Error ? cause : new Error(String(cause))
      failures.set(nameOf(file), error)
      if (isObject(file)) {
        await replace(file, { ...file, done: false, status: "Error", mediaId: "", error: error.message })
      }
    }
  }
  await dropFiles(sent)
  for (const { message } of failures.values()) throw new HeldBack(`A file can't be uploaded: ${message}`)
}

/** Puts a file into the media storage and answers its id there. */
async function storeFile(reference: FileReference, id: string) {
  const content = (await UnsyncedMediaHelper.getMediaPayloadById(id)) ?? reference
  if (!isFile(content)) throw new Error("A file is no longer on this phone")
  if (content === reference) reportError("old media", id)

  let problem = ""
  let media_id = id
  for (let attempt = 1; attempt <= 3; attempt++) {
    let isRegistered = false
    const answer = await new Api().addMediaStorage({ ...content, media_id }, (_done, data, state) => {
      if (state === "InProgress") isRegistered = true
      if (data && "error" in data) problem = data.error
    })
    if (answer.kind === "ok") return answer.media._id
    // The address that the first registration gave has run out since.
    if (isRegistered && !answer.temporary) media_id = generateUUID()
  }
  throw new Error(problem)
}

const isFile = (content: unknown): content is LocalFile & Body =>
  isObject(content) && typeof content.uri === "string"
