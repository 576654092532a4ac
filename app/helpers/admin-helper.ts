import type { SchemaName, ValuesOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { AdminCollection, database, saveReceived, written } from "../database/records"
import { changeAccount } from "./accounts"
import { attempt } from "./attempt"
import { isWritten } from "./is-written"

const _id = recordIds.CURRENT_ADMIN_ID

const accountSchemas: SchemaName[] = [
  "Admin",
  "AdminPermissions",
  "AdminClientPermissions",
  "AdminFormPermissions",
  "AdminHomePermissions",
  "AdminProductPermissions",
  "AdminReportsPermissions",
  "AdminRepresentativePermissions",
  "AdminSalesPermissions",
  "AdminSettingsPermissions",
  "AdminTimelinePermissions",
]

/** The admin's record as an object, or an object without fields when no admin is signed in. */
export type StoredAdmin = Partial<AdminCollection>

/** The signed-in admin. Holds no state: make one where you need it. */
export class AdminHelper {
  getAdmin(): Promise<StoredAdmin> {
    return attempt(() => {
      const stored = database().get("Admin", _id)
      return stored ? new AdminCollection(stored) : {}
    }, {})
  }

  createAdmin(data: ValuesOf<"Admin">) {
    return attempt(async () => {
      await this.addOrUpdateAdminData(data)
      return true
    }, false)
  }

  /** Changes only the given fields; a new record takes the schema's defaults for the others. */
  addOrUpdateAdminData(patch: ValuesOf<"Admin">) {
    return written((db) => saveReceived(db, "Admin", [{ ...patch, _id }]))
  }

  thereIsCurrentAdmin() {
    return attempt(() => Boolean(database().get("Admin", _id)?.admin_id), false)
  }

  isAdminLoggedIn() {
    return this.thereIsCurrentAdmin()
  }

  isAdminLoggedOutBySys() {
    return attempt(() => database().get("Admin", _id)?.logged_out_by === "LOGGED_OUT_BY_SYSTEM", false)
  }

  /** Keeps the admin's user name and company for the next sign-in. */
  logoutAdminBySys() {
    const signedOut = { access_token: null, refresh_token: null, admin_id: null }
    return attempt(
      () => changeAccount("Admin", { ...signedOut, logged_out_by: "LOGGED_OUT_BY_SYSTEM" }),
      false,
    )
  }

  updateAdminProp<Field extends keyof ValuesOf<"Admin">>(field: Field, value: ValuesOf<"Admin">[Field]) {
    return attempt(() => changeAccount("Admin", { [field]: value }), false)
  }

  deleteAdmin() {
    return isWritten((db) => accountSchemas.forEach((schemaName) => db.deleteAll(schemaName)))
  }

  getTokens() {
    return attempt(() => {
      const admin = database().get("Admin", _id)
      return admin && { access_token: admin.access_token, refresh_token: admin.refresh_token }
    }, undefined)
  }
}
