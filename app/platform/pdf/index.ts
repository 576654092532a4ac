import { Directory, File, Paths } from "expo-file-system"
import { shareAsync } from "expo-sharing"
import { safeFileName } from "../files/safe-name"
import { onePage } from "./one-page"
import type { Pdf } from "./types"

const options = { dialogTitle: "Share PDF", mimeType: "application/pdf", UTI: "com.adobe.pdf" }

export const pdf: Pdf = {
  async share(name, pictures) {
    const contents = pictures.map(async ({ address, ...size }) => ({
      ...size,
      bytes: await new File(address).bytes(),
    }))
    const folder = new Directory(Paths.cache, "Invoices")
    // Whoever was given the last one has read it by now.
    if (folder.exists) folder.delete()
    folder.create()
    const file = new File(folder, safeFileName(`${name}.pdf`))
    file.write(onePage(await Promise.all(contents)))
    await shareAsync(file.uri, options)
  },

  shareFile: (path) => shareAsync(path, options),
}
