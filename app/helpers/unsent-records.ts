import { database } from "../database/records"

/** The types of the writes that create maintenance records. */
export const createdTypes = ["asset", "asset-unit", "create-workorder", "workorder-request"] as const
export type CreatedType = (typeof createdTypes)[number]

export type UnsentRecord = { readonly _id: string; readonly type: CreatedType; readonly name: string }

/**
 * The queued new maintenance records, the latest first. `_id` is that of the write: only the back office
 * gives a record its own id.
 */
export const getUnsentRecords = async (): Promise<UnsentRecord[]> =>
  database()
    .select("UnSynced", ["sync_id", "type", "payload"], "type IN $0 SORT(time DESC)", createdTypes)
    .toArray()
    .map(({ sync_id: _id, type, payload }) => ({
      _id,
      type: type as CreatedType,
      name: `${JSON.parse(payload).name ?? ""}`,
    }))
