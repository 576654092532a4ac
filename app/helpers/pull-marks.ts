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

/** Whether a sign-in has brought all of maintenance: its work orders come last, and only then have a mark. */
export const isMaintenanceComplete = () => readPullMark("workorders_last_updated") !== "0"

export const writePullMark = (db: Database, mark: PullMark, time: string) => {
  // An admin's record knows few marks. The others stand in the representative's, which is nobody's on his phone.
  if (isAdmin() && !isAdminsOwn(mark)) db.save("User", { _id: recordIds.USER_SCHEMA_ID, [mark]: time })
  // Who signed out meanwhile leaves no mark for the next account.
  else db.updateAll(isAdminsOwn(mark) ? "Admin" : "User", { [mark]: time })
}
