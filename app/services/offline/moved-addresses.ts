import { database } from "../../database/records"
import { env } from "../../env"

/**
 * Only comments on activities go to the main base. The path of every other write is one name, with at most
 * one record's id behind it.
 */
const pathsOf = [
  { base: () => env.API_URL, path: /\/api\/v2\/activity\/.*$/ },
  { base: () => env.VURODEZI_URL, path: /\/[^/?]+(\/[\da-f-]{24,})?(\?.*)?$/i },
]

/** The address of a waiting write under the back office's current base. */
function addressNow(url: string) {
  for (const { base, path } of pathsOf) {
    const [asked] = path.exec(url) ?? []
    if (asked) return base() + asked
  }
  return url
}

/** Moves waiting writes to the back office's new address, which an update of the application may bring. */
export function followBackOffice() {
  const db = database()
  const moved = db
    .select("UnSynced", ["sync_id", "url"])
    .toArray()
    .filter(({ url }) => addressNow(url) !== url)
  const changes = moved.map(({ sync_id, url }) => ({ sync_id, url: addressNow(url) }))
  if (changes.length > 0) db.write(() => db.saveAll("UnSynced", changes))
}
