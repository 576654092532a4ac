import { reportError } from "../platform/crash-reporter"
import { files } from "../platform/files"
import { pdf } from "../platform/pdf"

/** The content of a local file as base64 text. Throws when the file can't be read. */
export const imageToBase64 = (path: string) => files.readAsBase64(path)

/** Stores a downloaded picture and answers its path. A failed download leaves an earlier picture whole. */
export const storeImageToLocalStorage = (address: string, name: string) =>
  files.download(address, `${name}.jpg`)

/** Deletes a picture that `storeImageToLocalStorage` has stored. */
export const deleteStoredImage = (name: string) => files.delete(`${files.documents}/${name}.jpg`)

/** Deletes a file by its path in the storage that all applications share. False when that fails. */
export const removeLocalFile = async (path: string) => {
  if (!files.sharedStorage || path.split("/").includes("..")) return false
  return files.delete(`${files.sharedStorage}${path}`).catch(() => false)
}

/** Downloads a PDF and shares it. The address can have a key in its query: keep that out of the name. */
export const sharePdfByUrl = async (url: string, name?: string) => {
  const fileName = name ? `${name}.pdf` : (url.split("?")[0]?.split("/").at(-1) ?? "")
  try {
    await pdf.shareFrom(url, fileName)
  } catch (error) {
    reportError("sharing a PDF", error)
  }
}
