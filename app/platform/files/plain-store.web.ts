import { request } from "../sql/journal"

/**
 * What the documents folder needs of a cache storage, which no browser gives to a page that comes over the network
 * without https, as on a phone that opens `npm start -- --lan`: otherwise nothing can be signed there.
 */
export const openPlainStore = async (name: string) => {
  const opening = indexedDB.open(name)
  opening.onupgradeneeded = () => opening.result.createObjectStore("files")
  const browser = await request(opening)
  const stored = () => browser.transaction("files", "readwrite").objectStore("files")
  return {
    async match(address: string) {
      const content: Blob | undefined = await request(stored().get(address))
      return content && new Response(content)
    },
    async put(address: string, answer: Response) {
      const content = await answer.blob()
      await request(stored().put(content, address))
    },
    async keys(): Promise<readonly { url: string }[]> {
      return (await request(stored().getAllKeys())).map((address) => ({ url: String(address) }))
    },
    delete: (address: string): Promise<unknown> => request(stored().delete(address)),
  }
}
