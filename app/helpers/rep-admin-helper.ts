import type { QueryArguments } from "../database/engine/types"
import { database, RepAdminCollection, storeReceived } from "../database/records"
import { turns } from "../platform/background-task"
import type { Rep } from "../services/api/models/accounts"
import { containing } from "../utils/text"
import { attempt } from "./attempt"
import { isWritten } from "./is-written"

export type AdminRep = RepAdminCollection

const found = (limit: number, query?: string, values: QueryArguments = []) =>
  attempt(
    () =>
      database()
        .list("RepAdmin", query, ...values)
        .slice(0, limit || undefined)
        .map((rep) => new RepAdminCollection(rep)),
    [],
  )

/** How many representatives are stored at once: few enough for a slow phone. */
const storedAtOnce = 50

const stored = ({ customFields, ...rep }: Rep) =>
  new RepAdminCollection({
    ...rep,
    force_online_connectivity: rep.force_online_connectivity ?? false,
    customFields: typeof customFields === "string" ? customFields : null,
  })._getForRealm()

/** The company's representatives, as its admins see them. Holds no state: make one where you need it. */
export class RepAdminHelper {
  delete() {
    return isWritten((db) => db.deleteAll("RepAdmin"))
  }

  deletePermissions() {
    return isWritten((db) => db.deleteAll("RepAdminPermissions"))
  }

  /** Without a limit, returns all that match. */
  getRepsFromRealm(query?: string, limit = 0) {
    return found(limit, query)
  }

  searchReps(text: string) {
    const [query, ...ways] = containing(text, "name")
    return found(0, query, ways)
  }

  /** A representative that can't be stored doesn't block the others. */
  async saveRepsToRealm(reps: readonly Rep[]) {
    const turn = turns()
    for (let from = 0; from < reps.length; from += storedAtOnce) {
      await storeReceived("RepAdmin", reps.slice(from, from + storedAtOnce), stored)
      await turn.next()
    }
    return true
  }
}
