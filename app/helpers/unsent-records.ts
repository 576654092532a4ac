import { database } from "../database/records"

/** The writes that create something of the maintenance. */
export const createdTypes = ["asset", "asset-unit", "create-workorder", "workorder-request"] as const
export type CreatedType = (typeof createdTypes)[number]

export type UnsentRecord = { readonly _id: string; readonly type: CreatedType; readonly name: string }

/** What was created on this phone and is still to be sent, the latest first. Only the back office gives it its id. */
export const getUnsentRecords = async (): Promise<UnsentRecord[]> =>
  database()
    .select("UnSynced", ["sync_id", "type", "payload"], "type IN $0 SORT(time DESC)", createdTypes)
    .toArray()
    .map(({ sync_id: _id, type, payload }) => ({
      _id,
      type: type as CreatedType,
      name: `${JSON.parse(payload).name ?? ""}`,
    }))
