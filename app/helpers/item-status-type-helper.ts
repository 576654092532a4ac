import type { Database, RecordOf, ValuesOf } from "../database/engine/types"
import { database, storeReceived } from "../database/records"

export type ItemStatusType = Pick<
  RecordOf<"ItemStatusType">,
  "_id" | "name" | "local_name" | "is_default" | "disabled"
>

/** The company's names for the ways in which a client can use a product. Holds no state. */
export class ItemStatusTypeHelper {
  insertOrUpdateItemStatusTypes(types: readonly ValuesOf<"ItemStatusType">[]) {
    return storeReceived("ItemStatusType", types)
  }

  async getItemStatusTypes(query = ""): Promise<ItemStatusType[]> {
    const fields = ["_id", "name", "local_name", "is_default", "disabled"] as const
    return database().select("ItemStatusType", fields, query).slice()
  }

  /** After a complete pull: deletes the types that it didn't bring. */
  static keepOnly(db: Database, received: readonly string[]) {
    db.deleteAll("ItemStatusType", "NOT _id IN $0", received)
  }
}
