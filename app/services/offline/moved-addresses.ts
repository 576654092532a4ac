import { database } from "../../database/records"
import { env } from "../../env"

/** Comments on activities are the only writes of the main base: all others name one record at most. */
const pathsOf = [
  { base: () => env.API_URL, path: /\/api\/v2\/activity\/.*$/ },
  { base: () => env.VURODEZI_URL, path: /\/[^/?]+(\/[\da-f-]{24,})?(\?.*)?$/i },
]

/** What a waiting write asks for, at the back office of now. */
function addressNow(url: string) {
  for (const { base, path } of pathsOf) {
    const [asked] = path.exec(url) ?? []
    if (asked) return base() + asked
  }
  return url
}

/** A new version of the application can bring a new address of the back office. What waits goes there from then on. */
export function followBackOffice() {
  const db = database()
  const moved = db
    .select("UnSynced", ["sync_id", "url"])
    .toArray()
    .filter(({ url }) => addressNow(url) !== url)
  const changes = moved.map(({ sync_id, url }) => ({ sync_id, url: addressNow(url) }))
  if (changes.length > 0) db.write(() => db.saveAll("UnSynced", changes))
}
