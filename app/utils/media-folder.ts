import { files } from "../platform/files"

/** The application's own documents. */
export const BASE_PATH = files.documents
/** The folder in there for the media of products. It is made at the sign-in and goes with the sign-out. */
export const MEDIA_DIRECTORY_NAME = "media"

/** What a file is, by the ending of its address: in small letters, and without the query that may follow. */
export const extensionOf = (address: string) => /\.(\w+)(?:[?#]|$)/.exec(address)?.[1]?.toLowerCase() ?? ""

const openable = ["pdf", "ppt", "pptx", "png", "jpeg", "jpg"]
/** Whether the phone can show the file, once it has it. */
export const isDownloadable = (address: string) => openable.includes(extensionOf(address))

const longestName = 60

type ProductFile = { readonly _id: string; readonly name?: string | null; readonly url: string }

/** Stores a copy in the media folder and answers its path. */
export const downloadFile = ({ _id, name, url }: ProductFile, onProgress: (ratio: number) => void) => {
  const ending = `.${extensionOf(url)}`
  const plainName = name?.toLowerCase().endsWith(ending) ? name.slice(0, -ending.length) : name
  // Two products may have files of the same name. A long one would push out the end that tells them apart.
  return files.download(url, `${(plainName ?? "").slice(0, longestName)} ${_id}${ending}`, {
    folder: MEDIA_DIRECTORY_NAME,
    onProgress,
  })
}

// Only its name counts: an update of the application may have moved the folder.
const nameIn = (path: string) => path.split("/").at(-1) ?? ""

/** Whether a downloaded file is still on the phone: people and systems clear what takes room. */
export const isDownloaded = async (path: string) =>
  (await files.list(MEDIA_DIRECTORY_NAME)).includes(decodeURIComponent(nameIn(path)))

/** Shows a downloaded file. */
export const openLocalDocument = (path: string) =>
  files.open(`${BASE_PATH}/${MEDIA_DIRECTORY_NAME}/${nameIn(path)}`)
