import type { Files } from "../../../platform/files/types"

const stored = new Map<string, string>()

/** The phone's files, in memory. The application can end before each access to them. */
export const phoneFiles = { step: () => {}, forgetAll: () => stored.clear() }

const documents = "file:///documents"

/** Only what the queue needs. The path of a new photo is its content. */
export const files: Pick<Files, "documents" | "readAsBytes" | "readAsBase64" | "move" | "list" | "delete"> = {
  documents,
  readAsBytes: async (path) => new Uint8Array(Buffer.from(await files.readAsBase64(path), "base64")),
  async readAsBase64(path) {
    phoneFiles.step()
    const content = stored.get(path)
    if (content === undefined) throw new Error(`There is no file ${path}`)
    return content
  },
  async move(content, name, folder) {
    phoneFiles.step()
    stored.set(`${documents}/${folder}/${name}`, content)
    return name
  },
  list: async () => [...stored.keys()].map((path) => path.slice(path.lastIndexOf("/") + 1)),
  async delete(path) {
    phoneFiles.step()
    return stored.delete(path)
  },
}

export const storedFiles = () => stored.size
