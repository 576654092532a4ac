import { existsSync, mkdirSync, mkdtempSync, readdirSync } from "node:fs"
import { readFile, rename, rm, writeFile } from "node:fs/promises"
import { tmpdir } from "node:os"
import { fileURLToPath, pathToFileURL } from "node:url"
import { safeFileName } from "./safe-name"
import type { Files } from "./types"

const folder = mkdtempSync(`${tmpdir()}/orvanta-files-`)
process.on("exit", () => void rm(folder, { recursive: true, force: true }))

const pathOf = (path: string) => (path.startsWith("file:") ? fileURLToPath(path) : path)
const inFolder = (...names: (string | undefined)[]) =>
  [folder, ...names.filter((name) => name !== undefined).map(safeFileName)].join("/")

/** Real files in a folder of their own, for unit tests; the test set-up puts them in place of the phone's. */
export const files: Files = {
  documents: pathToFileURL(folder).href,
  sharedStorage: null,
  readAsBytes: (path) => readFile(pathOf(path)) as Promise<Buffer<ArrayBuffer>>,
  readAsBase64: (path) => readFile(pathOf(path), "base64"),
  async download(address, name, options = {}) {
    const answer = await fetch(address)
    if (!answer.ok) throw new Error(`${answer.status} ${answer.statusText}`)
    mkdirSync(inFolder(options.folder), { recursive: true })
    const path = inFolder(options.folder, name)
    await writeFile(path, Buffer.from(await answer.arrayBuffer()))
    options.onProgress?.(1)
    return pathToFileURL(path).href
  },
  async move(path, name, parent) {
    mkdirSync(inFolder(parent), { recursive: true })
    await rename(pathOf(path), inFolder(parent, name))
    return pathToFileURL(inFolder(parent, name)).href
  },
  list: async (name) => (existsSync(inFolder(name)) ? readdirSync(inFolder(name)) : []),
  toShow: (path) => path,
  async createFolder(name) {
    mkdirSync(inFolder(name), { recursive: true })
  },
  async delete(path) {
    if (!existsSync(pathOf(path))) return false
    await rm(pathOf(path), { recursive: true })
    return true
  },
  clearCache: async () => {},
  async open() {
    throw new Error("There is no other application to open a file in")
  },
}
