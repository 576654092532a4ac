import type { ValuesOf } from "../database/engine/types"
import { storeReceived } from "./store-received"

/** The reminders about clients. */
export const ReminderHelper = {
  createOrUpdateReminder: (reminders: readonly ValuesOf<"Reminder">[]) =>
    storeReceived(reminders, (db, some) => db.saveAll("Reminder", some)),
}
