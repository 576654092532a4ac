import { files } from "../platform/files"
import { generateUUID } from "./ids"

/**
 * Pictures, signatures and picked documents take megabytes. Each is stored once, as a file of the application,
 * until the back office has it. State, records and queued writes hold only its address, "kept:NAME".
 *
 * - Keep: the camera, the signature pad and the attachments store the file and answer its address.
 * - Show: `<Photo address={…} />`. In a view that is captured as a picture, a plain `Image` and `useShownAddress`.
 * - Send: name it in a queued write as the queue's `local-files.ts` knows it, or give it to `uploadImage` or
 *   `addMediaStorage`. They read it only when it is sent, one file at a time.
 * - Drop: forget the address. `dropFiles` deletes at once what no record names; the next start deletes the rest.
 *
 * An address holds a name and no path, because an update of the application may move its folder. Records of an
 * older version hold a picture as a data address instead: everything above takes that as well.
 */
const scheme = "kept:"
const folder = "kept"

/** A photo as activities and records hold it. */
export type KeptPhoto = {
  readonly _id: string
  /** The address of its file. */
  readonly uri: string
  readonly type: "image"
  readonly media_type: "image"
  /** When it was taken, in epoch milliseconds. */
  readonly time: number
}

const addressOf = (name: string) => `${scheme}${name}`
const pathOf = (address: string) => `${files.documents}/${folder}/${address.slice(scheme.length)}`

export const isKeptFile = (address: string) => address.startsWith(scheme)

/** Whether a picture is only on this phone. */
export const isLocalPicture = (address: unknown): address is string =>
  typeof address === "string" && (isKeptFile(address) || /^data:image\/[\w+.-]+;base64,/i.test(address))

/** Moves a file of the system, such as a photo in its cache, to the kept files, and answers its address. */
export const keepFile = async (path: string, ending = "jpeg") => {
  const name = `${generateUUID()}.${ending}`
  await files.move(path, name, folder)
  return addressOf(name)
}

/** The path, if it is a file. Old iPhone versions stored paths; base64 of a JPEG also begins with "/". */
const filePathOf = (address: string) => {
  if (isKeptFile(address)) return pathOf(address)
  return /^(file:|\/(?!9j\/))/.test(address) ? address : undefined
}

/** The content of a local picture or document. Throws when the file is gone. */
export const bytesOf = async (address: string) => {
  const path = filePathOf(address)
  if (path) return files.readAsBytes(path)
  return Uint8Array.from(atob(address.replace(/^data:[^,]*,/, "")), (character) => character.charCodeAt(0))
}

/** The content as a data address. It always says "jpeg": the file's real type is sent beside it. */
export const dataAddressOf = async (address: string) => {
  if (/^(data|https?):/.test(address)) return address
  const path = filePathOf(address)
  return `data:image/jpeg;base64,${path ? await files.readAsBase64(path) : address}`
}

/** The address by which a view shows a picture. In a browser, a kept file has to be read first. */
export const shownAddressOf = (address: string) =>
  isKeptFile(address) ? files.toShow(pathOf(address)) : address

export const openKeptFile = (address: string) => files.open(pathOf(address))

export const deleteKeptFile = (address: string) => files.delete(pathOf(address))

/** For a sign-out: the next user of the phone must not find them. */
export const deleteAllKeptFiles = () => files.delete(`${files.documents}/${folder}`)

/** The addresses of all kept files. */
export const listKeptFiles = async () => (await files.list(folder)).map(addressOf)

/**
 * All addresses in a text, such as the JSON of a record. The text can contain what a user has typed: "kept:.."
 * must never name the folder above.
 */
export const keptFilesIn = (text: string) => text.match(/kept:\w[\w-]*\.\w+/g) ?? []
