import type { RecordOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, written } from "../database/records"
import { remembered } from "../database/remembered"
import { attempt } from "./attempt"

/** The record of the signed-in representative or admin, with the role of the account. */
export type AdapterUser = Partial<Omit<RecordOf<"User">, "_id"> & Omit<RecordOf<"Admin">, "_id">> & {
  _id?: string | null
  userRole: string
}

/** The role of the signed-in account. Holds no state: make one where you need it. */
export class PreferencesHelper {
  async updateUserRole(userRole: string) {
    await written((db) => db.save("Preferences", { _id: recordIds.PREFERENCES_ID, userRole }))
    return true
  }

  getUserRole() {
    return attempt(() => remembered("Preferences", recordIds.PREFERENCES_ID)?.userRole || "user", "user")
  }

  delete() {
    try {
      database().deleteAll("Preferences")
      return true
    } catch {
      return false
    }
  }

  /** The account's record as a plain object, or one of its fields. Cached, because every request needs it. */
  async getAdapterUser(): Promise<AdapterUser>
  async getAdapterUser<Field extends keyof AdapterUser>(field: Field): Promise<AdapterUser[Field]>
  async getAdapterUser(field?: keyof AdapterUser) {
    const userRole = await this.getUserRole()
    const stored =
      userRole === "user"
        ? remembered("User", recordIds.USER_SCHEMA_ID)
        : await attempt(() => remembered("Admin", recordIds.CURRENT_ADMIN_ID), undefined)
    const user: AdapterUser = Object.assign({}, stored, stored && { modules: [...stored.modules] }, {
      userRole,
    })
    return field ? user[field] : user
  }
}
