import type { Database, RecordOf, ValuesOf } from "../database/engine/types"
import { database, storeReceived } from "../database/records"

export type ItemStatusType = Pick<
  RecordOf<"ItemStatusType">,
  "_id" | "name" | "local_name" | "is_default" | "disabled"
>

/** In which ways a client can use a product, as the company calls them. Holds no state. */
export class ItemStatusTypeHelper {
  insertOrUpdateItemStatusTypes(types: readonly ValuesOf<"ItemStatusType">[]) {
    return storeReceived("ItemStatusType", types)
  }

  async getItemStatusTypes(query = ""): Promise<ItemStatusType[]> {
    const fields = ["_id", "name", "local_name", "is_default", "disabled"] as const
    return database().select("ItemStatusType", fields, query).slice()
  }

  /** For a complete pull: what it didn't bring isn't offered any more. */
  static keepOnly(db: Database, received: readonly string[]) {
    db.deleteAll("ItemStatusType", "NOT _id IN $0", received)
  }
}
