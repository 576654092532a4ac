import type { ValuesOf } from "../database/engine/types"
import { written } from "../database/records"

/** The reminders about clients. */
export const ReminderHelper = {
  createOrUpdateReminder: (reminders: readonly ValuesOf<"Reminder">[]) =>
    written((db) => db.saveAll("Reminder", reminders)),
}
