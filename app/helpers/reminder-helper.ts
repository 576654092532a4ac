import { plainCopy } from "../database/engine/records"
import type { Database, RecordOf, ValuesOf } from "../database/engine/types"
import { database, storeReceived } from "../database/records"
import { sought } from "../utils/text"

type CoverPhoto = { readonly _id: string; readonly uri?: string }
/** A reminder as it is listed. */
export type ListedReminder = Omit<RecordOf<"Reminder">, "cover_photo"> & {
  readonly cover_photo?: CoverPhoto
}

const listed = ({ cover_photo, ...reminder }: RecordOf<"Reminder">): ListedReminder => {
  const photo: Partial<CoverPhoto> = JSON.parse(cover_photo || "{}")
  return { ...reminder, ...(photo._id && { cover_photo: { ...photo, _id: photo._id } }) }
}

/**
 * The ids of reminders whose last change is still queued, from the end of its URL. The back office doesn't
 * know that change yet.
 */
const changedHere = (db: Database) =>
  new Set(db.select("UnSynced", ["url"], 'type == "reminders"').map(({ url }) => url.split("/").at(-1)))

/** The reminders about clients. */
export const ReminderHelper = {
  createOrUpdateReminder(reminders: readonly ValuesOf<"Reminder">[]) {
    const kept = changedHere(database())
    const others = reminders.filter(({ _id }) => !kept.has(_id))
    return storeReceived("Reminder", others, (reminder) => ({
      ...reminder,
      // Only reminders that were written on a phone always have these fields.
      sync_id: reminder.sync_id ?? "",
      name: reminder.name ?? "",
      content: reminder.content ?? "",
    }))
  },

  /** The client's reminders that are valid at this time. The one that ends first comes first. */
  getClientReminder: (clientId: string, time: number) =>
    ReminderHelper.searchForClientReminder(clientId, time, ""),

  async searchForClientReminder(clientId: string, time: number, text: string) {
    const reminders = database().list(
      "Reminder",
      "ANY clients == $0 AND disabled == false AND from <= $1 AND to >= $1 AND (name CONTAINS[c] $2 OR name CONTAINS[c] $3) SORT(to ASC)",
      clientId,
      time,
      text,
      sought(text),
    )
    return reminders.map((reminder) => listed(plainCopy(reminder)))
  },
}
