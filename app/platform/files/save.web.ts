import { safeFileName } from "./safe-name"

/** Saves a file to the browser's downloads, since a browser can't share it. */
export const save = (name: string, content: Blob) => {
  const link = document.createElement("a")
  link.href = URL.createObjectURL(content)
  link.download = safeFileName(name)
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 10_000)
}
