import { database } from "../../database/records"
import { reporting } from "../../utils/failures"

/** Where records of maintenance name others, in the order in which these refer to each other. */
const kinds = {
  asset_types: "AssetType",
  contacts: "ClientContact",
  location: "ClientLocation",
  client_location: "ClientLocation",
  asset: "Asset",
  assets: "Asset",
  asset_units: "AssetUnit",
  workorder_categories: "WorkOrderCategory",
} as const
type Referred = (typeof kinds)[keyof typeof kinds]

/** Companies keep their records by hand, so that anything can be of another kind than it should be. */
export const isText = (id: unknown): id is string => typeof id === "string"

/** The ids that a field holds, by themselves or as `{ _id }`. */
const idsIn = (named: unknown) =>
  [named ?? []]
    .flat()
    .map((item) => (isText(item) ? item : Object(item)._id))
    .filter(isText)

/** A record with nothing else than what it names. */
const referencesOf = <Item extends object>(record: Item) =>
  Object.fromEntries(Object.entries(record).filter(([key]) => key === "_id" || key in kinds)) as Item

/**
 * Stores records, and brings what they name and this phone doesn't know, such as a machine that was registered after the
 * sign-in. A whole list can take minutes, and a new order mustn't wait for it. So the records are stored first, and what they
 * name once more when something has come: only then do they tell which machine they are about. The rest, such as the status,
 * may have changed by then. To be called for each pull; what that answers takes the pages, and tells whether nothing failed.
 */
export const referenceBringer = (bring: Readonly<Record<Referred, () => Promise<boolean>>>) => {
  /** Those that no longer come, because they were switched off. */
  const gone = new Set<string>()
  return () => {
    const brought = new Map<Referred, boolean>()
    return async <Item extends object>(
      records: readonly Item[],
      store: (records: readonly Item[]) => Promise<unknown>,
    ) => {
      await store(records)
      let hasCome = false
      for (const [key, schemaName] of Object.entries(kinds)) {
        const isUnknown = (id: string) => !gone.has(id) && !database().get(schemaName, id)
        const unknown = records.flatMap((record) => idsIn(Reflect.get(record, key))).filter(isUnknown)
        if (unknown.length === 0) continue
        if (!brought.has(schemaName))
          brought.set(schemaName, (await reporting("fetching what is named", bring[schemaName])) ?? false)
        const lacking = unknown.filter(isUnknown)
        hasCome ||= lacking.length < unknown.length
        if (brought.get(schemaName)) for (const id of lacking) gone.add(id)
      }
      if (hasCome) await store(records.map(referencesOf))
      return [...brought.values()].every(Boolean)
    }
  }
}
