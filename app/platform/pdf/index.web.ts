import { files } from "../files"
import { safeFileName } from "../files/safe-name"
import { onePage } from "./one-page"
import type { Pdf } from "./types"

const type = "application/pdf"

/** A browser hands a file on by saving it. */
const save = (name: string, content: Blob) => {
  const link = document.createElement("a")
  link.href = URL.createObjectURL(content)
  link.download = safeFileName(name)
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 10_000)
}

export const pdf: Pdf = {
  async share(name, pictures) {
    const contents = pictures.map(async ({ address, ...size }) => ({
      ...size,
      bytes: new Uint8Array(await (await fetch(address)).arrayBuffer()),
    }))
    save(`${name}.pdf`, new Blob([onePage(await Promise.all(contents))], { type }))
  },

  async shareFile(path) {
    save(
      decodeURIComponent(path.split("/").at(-1) ?? ""),
      new Blob([await files.readAsBytes(path)], { type }),
    )
  },
}
