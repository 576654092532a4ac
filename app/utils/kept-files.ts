import { files } from "../platform/files"
import { generateUUID } from "./ids"

/**
 * A picture, a signature or a picked document is megabytes. It stays one file of the application's own until the back
 * office has it, and everybody else holds its address, "kept:NAME": state, records, and what waits in the queue.
 *
 * - Keep: the camera, the signature pad and the attachments do it. What they hand out is such an address.
 * - Show: `<Photo address={…} />`. Where a view becomes a picture itself, `useShownAddress` for a plain `Image`.
 * - Send: name it in a queued write as the queue's `local-files.ts` knows it, or give it to `uploadImage` or
 *   `addMediaStorage`. They read it, one file at a time, when it leaves.
 * - Drop: forget the address. `dropFiles` removes at once what no record names; a start removes the rest.
 *
 * An address is a name and no path, because a phone may move the application's folder when it updates it. Records of an
 * older version hold a picture as a data address instead: all of the above takes that as well.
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

/** Takes over a file that the system made for us, such as a photo in its cache, and answers the address. */
export const keepFile = async (path: string, ending = "jpeg") => {
  const name = `${generateUUID()}.${ending}`
  await files.move(path, name, folder)
  return addressOf(name)
}

/** Where the phone has it as a file. Older iPhones have stored paths; plain base64 of a JPEG begins like one. */
const filePathOf = (address: string) => {
  if (isKeptFile(address)) return pathOf(address)
  return /^(file:|\/(?!9j\/))/.test(address) ? address : undefined
}

/** The content of a local picture or document. Fails when the file is gone. */
export const bytesOf = async (address: string) => {
  const path = filePathOf(address)
  if (path) return files.readAsBytes(path)
  return Uint8Array.from(atob(address.replace(/^data:[^,]*,/, "")), (character) => character.charCodeAt(0))
}

/** The same for those who take no bytes. It says "jpeg" whatever the file is: its true kind travels beside it. */
export const dataAddressOf = async (address: string) => {
  if (/^(data|https?):/.test(address)) return address
  const path = filePathOf(address)
  return `data:image/jpeg;base64,${path ? await files.readAsBase64(path) : address}`
}

/** What a view takes to show a picture of any address. In a browser, a kept one has to be fetched first. */
export const shownAddressOf = (address: string) =>
  isKeptFile(address) ? files.toShow(pathOf(address)) : address

export const openKeptFile = (address: string) => files.open(pathOf(address))

export const deleteKeptFile = (address: string) => files.delete(pathOf(address))

/** For a sign-out: the next person finds nothing. */
export const deleteAllKeptFiles = () => files.delete(`${files.documents}/${folder}`)

/** The addresses of all kept files. */
export const listKeptFiles = async () => (await files.list(folder)).map(addressOf)

/**
 * All addresses that a text names, such as the JSON of a record. People write what they like in there: "kept:.." must
 * never name the folder above.
 */
export const keptFilesIn = (text: string) => text.match(/kept:\w[\w-]*\.\w+/g) ?? []
