import type { QueryArguments } from "../database/engine/types"
import { Collection, database, RepAdminCollection } from "../database/records"
import type { Rep } from "../services/api/models/accounts"
import { attempt } from "./attempt"

export type AdminRep = RepAdminCollection

const emptied = (schemaName: "RepAdmin" | "RepAdminPermissions") =>
  attempt(async () => {
    await new Collection(schemaName).deleteSchema()
    return true
  }, false)

const found = (limit: number, query?: string, values: QueryArguments = []) =>
  attempt(
    () =>
      database()
        .list("RepAdmin", query, ...values)
        .slice(0, limit || undefined)
        .map((rep) => new RepAdminCollection(rep)),
    [],
  )

/** The company's representatives, as its admins see them. Holds no state: make one where you need it. */
export class RepAdminHelper {
  delete() {
    return emptied("RepAdmin")
  }

  deletePermissions() {
    return emptied("RepAdminPermissions")
  }

  /** Without a limit all that match. */
  getRepsFromRealm(query?: string, limit = 0) {
    return found(limit, query)
  }

  searchReps(text: string) {
    return found(0, "name LIKE[c] $0", [`*${text.toLowerCase()}*`])
  }

  /** One that can't be stored doesn't keep out the others. */
  async saveRepsToRealm(reps: readonly Rep[]) {
    for (const rep of reps) {
      const { customFields, force_online_connectivity } = rep
      const values = {
        ...rep,
        force_online_connectivity: force_online_connectivity ?? false,
        customFields: typeof customFields === "string" ? customFields : null,
      }
      await attempt(() => new RepAdminCollection(values).updateRealm(), false)
    }
    return true
  }
}
