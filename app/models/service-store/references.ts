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

/** Brings what records name and this phone doesn't know, such as a machine that was registered after the sign-in. */
export const referenceBringer = (bring: Readonly<Record<Referred, () => Promise<boolean>>>) => {
  /** Those that no longer come, because they were switched off. */
  const gone = new Set<string>()
  const unknownIn = (records: readonly object[], key: string, schemaName: Referred) =>
    records
      .flatMap((record) => idsIn(Reflect.get(record, key)))
      .filter((id) => !gone.has(id) && !database().get(schemaName, id))

  /** To be called for each pull, whose pages the answered function takes. That tells whether nothing failed. */
  const bringer = () => {
    const brought = new Map<Referred, boolean>()
    return async (records: readonly object[], onNew: () => unknown = () => {}) => {
      let hasCome = false
      for (const [key, schemaName] of Object.entries(kinds)) {
        const unknown = unknownIn(records, key, schemaName)
        if (unknown.length === 0) continue
        if (!brought.has(schemaName))
          brought.set(schemaName, (await reporting("fetching what is named", bring[schemaName])) ?? false)
        const lacking = unknownIn(records, key, schemaName)
        hasCome ||= lacking.length < unknown.length
        if (brought.get(schemaName)) for (const id of lacking) gone.add(id)
      }
      if (hasCome) await onNew()
      return [...brought.values()].every(Boolean)
    }
  }

  let last: Promise<unknown> = Promise.resolve()
  let failedAt = 0
  return {
    /**
     * Stores records first, and what they name once more when something has come: only then do they tell which machine they
     * are about. The rest may have changed by then.
     */
    storing() {
      const bringNamed = bringer()
      return async <Item extends object>(
        records: readonly Item[],
        store: (records: readonly Item[]) => Promise<unknown>,
      ) => {
        await store(records)
        await bringNamed(records, () => store(records.map(referencesOf)))
      }
    },

    isLacking: (record: object) =>
      Object.entries(kinds).some(([key, schemaName]) => unknownIn([record], key, schemaName).length > 0),

    /**
     * For work, which changes all day: all machines can take minutes, and nothing may wait behind them. `again` brings the
     * work once more when they are there.
     */
    bringLater(work: readonly object[], again: () => Promise<unknown>) {
      const askedAt = Date.now()
      const bringNamed = async () => {
        // Who has looked at his orders four times meanwhile doesn't fetch all machines four times on a bad network.
        if (askedAt <= failedAt) return
        if (await bringer()(work)) await again()
        else failedAt = Date.now()
      }
      // Two pulls often lack the same machine.
      last = last.then(() => reporting("fetching what work is about", bringNamed))
    },
  }
}
