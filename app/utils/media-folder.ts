import { files } from "../platform/files"

/** The application's own documents. */
export const BASE_PATH = files.documents
/** The folder in `BASE_PATH` for the media of products, from the sign-in to the sign-out. */
export const MEDIA_DIRECTORY_NAME = "media"

/** The ending of a file's address in small letters, without a query behind it. */
export const extensionOf = (address: string) => /\.(\w+)(?:[?#]|$)/.exec(address)?.[1]?.toLowerCase() ?? ""

const openable = ["pdf", "ppt", "pptx", "png", "jpeg", "jpg"]
/** Whether the phone can show such a file after the download. */
export const isDownloadable = (address: string) => openable.includes(extensionOf(address))

const longestName = 60

type ProductFile = { readonly _id: string; readonly name?: string | null; readonly url: string }

/** Stores a copy in the media folder and answers its path. */
export const downloadFile = ({ _id, name, url }: ProductFile, onProgress: (ratio: number) => void) => {
  const ending = `.${extensionOf(url)}`
  const plainName = name?.toLowerCase().endsWith(ending) ? name.slice(0, -ending.length) : name
  // The id keeps files of the same name apart. Long names are cut, since the system would cut off the id.
  return files.download(url, `${(plainName ?? "").slice(0, longestName)} ${_id}${ending}`, {
    folder: MEDIA_DIRECTORY_NAME,
    onProgress,
  })
}

// Compare only the file's name: an update of the application may have moved the folder.
const nameIn = (path: string) => path.split("/").at(-1) ?? ""

/** Whether a downloaded file is still there: the system or the user may have deleted it. */
export const isDownloaded = async (path: string) =>
  (await files.list(MEDIA_DIRECTORY_NAME)).includes(decodeURIComponent(nameIn(path)))

/** Shows a downloaded file. */
export const openLocalDocument = (path: string) =>
  files.open(`${BASE_PATH}/${MEDIA_DIRECTORY_NAME}/${nameIn(path)}`)
