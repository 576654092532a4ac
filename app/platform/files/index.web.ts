import { safeFileName } from "./safe-name"
import type { Files } from "./types"

// The browser keeps the documents folder in its cache storage, which also stands a reload.
const documents = `${location.origin}/documents`
const store = () => caches.open("documents")

const read = async (address: string) => {
  const found = address.startsWith(documents) ? await (await store()).match(address) : await fetch(address)
  if (!found?.ok) throw new Error(`No such file: ${address}`)
  return found.blob()
}

export const files: Files = {
  documents,
  sharedStorage: null,

  async readAsBase64(address) {
    const blob = await read(address)
    return new Promise((resolve, reject) => {
      const reader = new FileReader()
      reader.onload = () => resolve(String(reader.result).split(",")[1] ?? "")
      reader.onerror = () => reject(reader.error)
      reader.readAsDataURL(blob)
    })
  },

  async download(address, name, { folder, onProgress } = {}) {
    const answer = await fetch(address)
    if (!answer.ok) throw new Error(`${answer.status} ${answer.statusText}`)
    const path = [documents, folder, name].filter((part) => part !== undefined)
    const place = path.map((part, index) => (index ? encodeURIComponent(safeFileName(part)) : part)).join("/")
    await (await store()).put(place, answer)
    onProgress?.(1)
    return place
  },

  // A folder is no more than the beginning of its files' addresses.
  createFolder: async () => {},

  async delete(address) {
    const stored = await store()
    const inside = (await stored.keys()).filter(({ url }) => url === address || url.startsWith(`${address}/`))
    await Promise.all(inside.map((file) => stored.delete(file)))
    return inside.length > 0
  },

  async open(address) {
    const shown = URL.createObjectURL(await read(address))
    if (!window.open(shown, "_blank")) throw new Error("The browser blocked the new window")
  },
}
