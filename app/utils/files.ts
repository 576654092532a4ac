import { reportError } from "../platform/crash-reporter"
import { files } from "../platform/files"
import { pdf } from "../platform/pdf"

/** The content of a local file as base64 text. A file that can't be read is an error. */
export const imageToBase64 = (path: string) => files.readAsBase64(path)

/** Keeps a picture among the application's own files and answers its path. A failure leaves an earlier one whole. */
export const storeImageToLocalStorage = (address: string, name: string) =>
  files.download(address, `${name}.jpg`)

/** The same picture's end. */
export const deleteStoredImage = (name: string) => files.delete(`${files.documents}/${name}.jpg`)

/** Deletes a file of the storage that all applications share, by its path in there. False when it stays. */
export const removeLocalFile = async (path: string) => {
  if (!files.sharedStorage || path.split("/").includes("..")) return false
  return files.delete(`${files.sharedStorage}${path}`).catch(() => false)
}

/** Fetches a PDF and offers it to other applications. What follows a "?" may be a key, and belongs into no name. */
export const sharePdfByUrl = async (url: string, name?: string) => {
  const fileName = name ? `${name}.pdf` : (url.split("?")[0]?.split("/").at(-1) ?? "")
  try {
    await pdf.shareFrom(url, fileName)
  } catch (error) {
    reportError("sharing a PDF", error)
  }
}
