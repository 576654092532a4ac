import { randomUUID } from "expo-crypto"
import { Directory, File, Paths } from "expo-file-system"
import { shareAsync } from "expo-sharing"
import { Platform } from "react-native"
import { askOtherApp } from "../other-apps"
import { fetchInto } from "./fetch-into"
import { safeFileName } from "./safe-name"
import type { Files } from "./types"

const withoutSlash = (address: string) => address.replace(/\/+$/, "")
const addressOf = (path: string) => (path.startsWith("/") ? `file://${encodeURI(path)}` : path)
const grantReadPermission = 1

/** Puts a file into the documents folder, in place of an earlier one. */
const moveToDocuments = async (file: File, name: string, folder?: string) => {
  const parent = folder ? new Directory(Paths.document, safeFileName(folder)) : Paths.document
  parent.create({ intermediates: true, idempotent: true })
  const place = new File(parent, safeFileName(name))
  await file.move(place, { overwrite: true })
  return place.uri
}

export const files: Files = {
  get documents() {
    return withoutSlash(Paths.document.uri)
  },
  sharedStorage: Platform.OS === "android" ? "file:///storage/emulated/0" : null,

  readAsBytes: (path) => new File(addressOf(path)).bytes(),
  readAsBase64: (path) => new File(addressOf(path)).base64(),

  async download(address, name, { folder, onProgress } = {}) {
    // Download to the cache first: an interrupted transfer must not damage the copy that is there.
    const arriving = new File(Paths.cache, randomUUID())
    try {
      await fetchInto(arriving, address, ({ bytesWritten, totalBytes }) => {
        if (totalBytes > 0) onProgress?.(bytesWritten / totalBytes)
      })
      return await moveToDocuments(arriving, name, folder)
    } catch (error) {
      if (arriving.exists) arriving.delete()
      throw error
    }
  },

  move: (path, name, folder) => moveToDocuments(new File(addressOf(path)), name, folder),

  async list(name) {
    const folder = new Directory(Paths.document, safeFileName(name))
    return folder.exists ? folder.list().map((entry) => entry.name) : []
  },

  toShow: addressOf,

  async createFolder(name) {
    new Directory(Paths.document, safeFileName(name)).create({ intermediates: true, idempotent: true })
  },

  async delete(path) {
    const { exists, isDirectory } = Paths.info(addressOf(path))
    if (exists) new (isDirectory ? Directory : File)(addressOf(path)).delete()
    return exists
  },

  async clearCache() {
    const failures: unknown[] = []
    for (const entry of Paths.cache.list()) {
      try {
        entry.delete()
      } catch (error) {
        failures.push(error)
      }
    }
    if (failures.length > 0) throw failures[0]
  },

  async open(path) {
    const file = new File(addressOf(path))
    if (Platform.OS === "android") {
      const { startActivityAsync } = await import("expo-intent-launcher")
      const document = {
        data: file.contentUri,
        type: file.type || undefined,
        flags: grantReadPermission,
      }
      await askOtherApp(() => startActivityAsync("android.intent.action.VIEW", document))
    } else await shareAsync(file.uri)
  },
}
