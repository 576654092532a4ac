import { openPlainStore } from "./plain-store.web"
import { safeFileName } from "./safe-name"
import { save } from "./save.web"
import type { Files } from "./types"

// The documents folder is in the browser's cache storage, which survives a reload.
const documents = `${location.origin}/documents`
const store = (): ReturnType<typeof openPlainStore> =>
  globalThis.caches ? caches.open("documents") : openPlainStore("documents")

const read = async (address: string) => {
  const found = address.startsWith(documents) ? await (await store()).match(address) : await fetch(address)
  if (!found?.ok) throw new Error(`No such file: ${address}`)
  return found.blob()
}

const placeOf = (...path: (string | undefined)[]) =>
  [
    documents,
    ...path.filter((part) => part !== undefined).map((part) => encodeURIComponent(safeFileName(part))),
  ].join("/")

/** Object addresses of stored files: an image can't load from the cache storage itself. */
const shown = new Map<string, string | Promise<string>>()

/**
 * File types that are safe to open in a window, always as the type of their ending. Other files are saved: an
 * HTML page opened from here could read everything that the application stores.
 */
const shownTypes = new Map([
  ["pdf", "application/pdf"],
  ["png", "image/png"],
  ["jpg", "image/jpeg"],
  ["jpeg", "image/jpeg"],
])

export const files: Files = {
  documents,
  sharedStorage: null,

  readAsBytes: async (address) => new Uint8Array(await (await read(address)).arrayBuffer()),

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
    const place = placeOf(folder, name)
    await (await store()).put(place, answer)
    onProgress?.(1)
    return place
  },

  async move(address, name, folder) {
    const place = placeOf(folder, name)
    await (await store()).put(place, new Response(await read(address)))
    URL.revokeObjectURL(address)
    return place
  },

  async list(folder) {
    const beginning = `${placeOf(folder)}/`
    const inside = (await (await store()).keys()).filter(({ url }) => url.startsWith(beginning))
    return inside.map(({ url }) => decodeURIComponent(url.slice(beginning.length)))
  },

  toShow(address) {
    const known = shown.get(address)
    if (known !== undefined) return known
    const fetched = read(address).then((content) => {
      const object = URL.createObjectURL(content)
      shown.set(address, object)
      return object
    })
    shown.set(address, fetched)
    fetched.catch(() => shown.delete(address))
    return fetched
  },

  // A folder is no more than the beginning of its files' addresses.
  createFolder: async () => {},

  async delete(address) {
    // A photo that was just taken lies in memory only.
    URL.revokeObjectURL(address)
    const stored = await store()
    const inside = (await stored.keys()).filter(({ url }) => url === address || url.startsWith(`${address}/`))
    await Promise.all(inside.map(({ url }) => stored.delete(url)))
    for (const { url } of inside) {
      const object = shown.get(url)
      if (typeof object === "string") URL.revokeObjectURL(object)
      shown.delete(url)
    }
    return inside.length > 0
  },

  // Pictures that aren't stored lie in memory, which the restart frees.
  clearCache: async () => {},

  async open(address) {
    const name = decodeURIComponent(address.split("/").at(-1) ?? "")
    const content = await read(address)
    const type = shownTypes.get(name.split(".").at(-1)?.toLowerCase() ?? "")
    if (!type) return save(name, content)
    const shown = URL.createObjectURL(new Blob([content], { type }))
    // An iPhone's browser blocks a window that opens after a wait, such as for reading the file.
    if (!window.open(shown, "_blank")) save(name, content)
  },
}
