import { Directory, File, Paths } from "expo-file-system"
import { shareAsync } from "expo-sharing"
import { fetchInto } from "../files/fetch-into"
import { safeFileName } from "../files/safe-name"
import { askOtherApp } from "../other-apps"
import { onePage } from "./one-page"
import type { Pdf } from "./types"

const options = { dialogTitle: "Share PDF", mimeType: "application/pdf", UTI: "com.adobe.pdf" }

/** Shared files lie in the cache folder: backups leave it out, and a sign-out deletes it. */
const newFile = (name: string) => {
  const folder = new Directory(Paths.cache, "Invoices")
  // The application that got the last file has read it by now.
  if (folder.exists) folder.delete()
  folder.create()
  return new File(folder, safeFileName(name))
}

export const pdf: Pdf = {
  async share(name, pictures) {
    const contents = pictures.map(({ address }) => new File(address).bytes())
    const file = newFile(`${name}.pdf`)
    file.write(onePage(await Promise.all(contents)))
    await askOtherApp(() => shareAsync(file.uri, options))
  },

  async shareFrom(address, name) {
    const file = newFile(name)
    await fetchInto(file, address)
    await askOtherApp(() => shareAsync(file.uri, options))
  },
}
