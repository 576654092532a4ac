import type { SchemaName } from "../database/engine/types"
import { database } from "../database/records"

const stampOf = (record: object): unknown =>
  Reflect.get(record, "updatedAt") ?? Reflect.get(record, "UpdatedAt")

/**
 * Whether a received record is new or changed. Ask before the record is stored. Pulls also ask for the last
 * minutes before their mark, so the latest changes come twice: the representative mustn't be told twice that
 * they concern the basket.
 */
export const isNews = (schemaName: SchemaName) => (record: { readonly _id?: string }) => {
  // A record whose id is no text counts as new: it mustn't stop the others.
  const known = typeof record._id === "string" ? database().get(schemaName, record._id) : undefined
  return !known || stampOf(record) === undefined || stampOf(known) !== stampOf(record)
}
