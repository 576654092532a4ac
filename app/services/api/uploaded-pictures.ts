import { isLocalPicture } from "../../utils/kept-files"
import { Api } from "."

/** One after the other, since pictures are big and a phone's network is slow. */
const withAddresses = async (items: readonly string[], failed: (kept: string[]) => void) => {
  const api = new Api()
  const kept: string[] = []
  for (const item of items) {
    try {
      kept.push(isLocalPicture(item) ? (await api.uploadImage(item)).imgUrl : item)
    } catch {
      failed(kept)
    }
  }
  return kept
}

/** Puts the address of each uploaded picture in its place. A picture that fails is left out. */
export const uploadToMediaServer = (items: readonly string[]) => withAddresses(items, () => {})

/** The same, but all or nothing. */
export const uploadUnsyncedToMediaServer = (items: readonly string[]) =>
  withAddresses(items, () => {
    throw "Error in Replace Base64 With Url"
  })
