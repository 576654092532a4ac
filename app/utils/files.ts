import { files } from "../platform/files"

/** The content of a local file as base64 text. A file that can't be read is an error. */
export const imageToBase64 = (path: string) => files.readAsBase64(path)

/**
 * The same as a data URI. It says "jpeg" whatever the file is: uploads know local content by this beginning, and
 * its true kind travels beside it.
 */
export const fileToDataUri = async (path: string) => {
  const dataUri = `data:image/jpeg;base64,${await imageToBase64(path)}`
  sources.set(markOf(dataUri), path)
  return dataUri
}

/** The files that data URIs were made of in this run. */
const sources = new Map<string, string>()
/** Tells two pictures apart without keeping their long texts. Signatures are alike for long stretches: all is white. */
const markOf = (address: string) => {
  const step = Math.ceil(address.length / 1000)
  let mark = `${address.length} `
  for (let place = 0; place < address.length; place += step) mark += address[place]
  return mark
}

/** Where a picture lies as a file: showing that takes far less memory than showing its text. */
export const lightAddressOf = (address: string) => {
  const source = sources.get(markOf(address))
  return source?.startsWith("/") ? `file://${source}` : (source ?? address)
}

/** Keeps a picture among the application's own files and answers its path. A failure leaves an earlier one whole. */
export const storeImageToLocalStorage = (address: string, name: string) =>
  files.download(address, `${name}.jpg`)

/** Deletes a file of the storage that all applications share, by its path in there. False when it stays. */
export const removeLocalFile = async (path: string) => {
  if (!files.sharedStorage || path.split("/").includes("..")) return false
  return files.delete(`${files.sharedStorage}${path}`).catch(() => false)
}
