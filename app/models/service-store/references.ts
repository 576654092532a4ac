import { database } from "../../database/records"
import { reporting } from "../../utils/failures"

/** Where orders and requests name other records. An asset must be there before its units. */
const kinds = {
  client_location: "ClientLocation",
  assets: "Asset",
  asset_units: "AssetUnit",
  workorder_categories: "WorkOrderCategory",
} as const
type Key = keyof typeof kinds

/** Companies keep their records by hand, so that anything can be of another kind than it should be. */
export const isText = (id: unknown): id is string => typeof id === "string"

type Reference = string | { readonly _id: string }
const idsIn = (named: Reference | readonly Reference[] | null | undefined) =>
  [named ?? []]
    .flat()
    .map((item) => (typeof item === "string" ? item : Object(item)._id))
    .filter(isText)

type Work = { readonly [Name in Key]?: Parameters<typeof idsIn>[0] }

/**
 * Brings what orders and requests name and this phone doesn't know, such as a machine that was registered after the
 * sign-in: stored without it, the work would never tell which machine it is about. To be called for each pull; what that
 * answers takes the pages, and tells whether nothing failed.
 */
export const referenceBringer = (bring: Readonly<Record<Key, () => Promise<boolean>>>) => {
  /** Those that no longer come, because they were switched off. */
  const gone = new Set<string>()
  return () => {
    const brought = new Map<Key, boolean>()
    return async (work: readonly Work[]) => {
      for (const key of Object.keys(kinds) as Key[]) {
        const isUnknown = (id: string) => !gone.has(id) && !database().get(kinds[key], id)
        const unknown = work.flatMap((record) => idsIn(record[key])).filter(isUnknown)
        if (unknown.length === 0) continue
        if (!brought.has(key))
          brought.set(key, (await reporting("fetching what work is about", bring[key])) ?? false)
        if (brought.get(key)) for (const id of unknown.filter(isUnknown)) gone.add(id)
      }
      return [...brought.values()].every(Boolean)
    }
  }
}
