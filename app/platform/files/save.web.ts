import { safeFileName } from "./safe-name"

/** A browser hands a file on by saving it. */
export const save = (name: string, content: Blob) => {
  const link = document.createElement("a")
  link.href = URL.createObjectURL(content)
  link.download = safeFileName(name)
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 10_000)
}
