import type { Database } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { remembered } from "../database/remembered"
import type { userSchema } from "../database/schemas/account"
import { adminSchema } from "../database/schemas/admin"

/** The field of the account's record that says up to when one kind of record was pulled. */
export type PullMark = Extract<
  keyof typeof userSchema.fields,
  `${string}_last_updated` | "reminders_last_update"
>

const isAdmin = () => remembered("Preferences", recordIds.PREFERENCES_ID)?.userRole === "admin"
const isAdminsOwn = (mark: PullMark): mark is "clients_last_updated" =>
  isAdmin() && Object.hasOwn(adminSchema.fields, mark)

/** Epoch milliseconds as text; "0" while these records were never pulled. */
export const readPullMark = (mark: PullMark) => {
  const account: { readonly [Mark in PullMark]?: string | null } | undefined = isAdminsOwn(mark)
    ? remembered("Admin", recordIds.CURRENT_ADMIN_ID)
    : remembered("User", recordIds.USER_SCHEMA_ID)
  return account?.[mark] || "0"
}

/** Whether a sign-in has pulled all maintenance records. Work orders come last, so their mark tells. */
export const isMaintenanceComplete = () => readPullMark("workorders_last_updated") !== "0"

export const writePullMark = (db: Database, mark: PullMark, time: string) => {
  // The `Admin` record has few marks. An admin's other marks are in `User`, which is otherwise unused then.
  if (isAdmin() && !isAdminsOwn(mark)) db.save("User", { _id: recordIds.USER_SCHEMA_ID, [mark]: time })
  // `updateAll` creates no record: after a sign-out, no mark may be left for the next account.
  else db.updateAll(isAdminsOwn(mark) ? "Admin" : "User", { [mark]: time })
}
