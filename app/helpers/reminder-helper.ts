import { plainCopy } from "../database/engine/records"
import type { Database, RecordOf, ValuesOf } from "../database/engine/types"
import { database } from "../database/records"
import { storeReceived } from "./store-received"

type CoverPhoto = { readonly _id: string; readonly uri?: string }
/** A reminder as it is listed. */
export type ListedReminder = Omit<RecordOf<"Reminder">, "cover_photo"> & {
  readonly cover_photo?: CoverPhoto
}

const listed = ({ cover_photo, ...reminder }: RecordOf<"Reminder">): ListedReminder => {
  const photo: Partial<CoverPhoto> = JSON.parse(cover_photo || "{}")
  return { ...reminder, ...(photo._id && { cover_photo: { ...photo, _id: photo._id } }) }
}

/** Those whose last change here is still on its way: the back office doesn't know it yet. */
const changedHere = (db: Database) => {
  const changes = db.select(
    "UnSynced",
    ["sync_id"],
    'type == "reminders" AND payload CONTAINS $0',
    '"isUpdate":true',
  )
  return new Set(changes.map(({ sync_id }) => sync_id))
}

/** The reminders about clients. */
export const ReminderHelper = {
  createOrUpdateReminder: (reminders: readonly ValuesOf<"Reminder">[]) =>
    storeReceived(reminders, (db, some) => {
      const kept = changedHere(db)
      db.saveAll(
        "Reminder",
        some.filter(({ sync_id }) => !kept.has(sync_id ?? "")),
      )
    }),

  /** Those of a client that are in force at a moment, the one that ends first on top. */
  getClientReminder: (clientId: string, time: number) =>
    ReminderHelper.searchForClientReminder(clientId, time, ""),

  async searchForClientReminder(clientId: string, time: number, text: string) {
    const reminders = database().list(
      "Reminder",
      "ANY clients == $0 AND disabled == false AND from <= $1 AND to >= $1 AND name CONTAINS[c] $2 SORT(to ASC)",
      clientId,
      time,
      text,
    )
    return reminders.map((reminder) => listed(plainCopy(reminder)))
  },
}
