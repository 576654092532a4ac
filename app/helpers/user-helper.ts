import type { Database, RecordOf, ValuesOf } from "../database/engine/types"
import { keptPassword } from "../database/kept-password"
import { recordIds } from "../database/record-ids"
import {
  database,
  JobCategoryCollection,
  JobCollection,
  pullMarks,
  saveReceived,
  UserCollection,
  written,
} from "../database/records"
import { missing } from "../utils/missing"
import { changeAccount } from "./accounts"
import { attempt } from "./attempt"
import { isWritten } from "./is-written"

const _id = recordIds.USER_SCHEMA_ID

/**
 * The representative's record as an object, or an object without fields when no representative is signed in.
 */
export type StoredUser = Partial<UserCollection>

const signedOut: ValuesOf<"User"> = { access_token: null, refresh_token: null, user_id: null }

/**
 * The document counters that stay after a sign-out: those of representatives who signed out with documents in
 * the queue. These are lost, but clients have papers with their numbers, which mustn't be used again.
 */
const outliving = (db: Database) => {
  const isWorkWaiting = db.list("UnSynced", "type != 'events-log'").length > 0
  const leaving = db.get("User", _id)?.user_id ?? ""
  return db.list("SerialActivity", "id != $0", isWorkWaiting ? "" : leaving).toArray()
}

/** The signed-in representative. Holds no state: make one where you need it. */
export class UserHelper {
  /** With jobs, the job categories and their jobs are objects of their record classes. */
  async getUser(withJobs = false): Promise<StoredUser> {
    const stored = database().get("User", _id)
    if (!stored) return {}
    const user = new UserCollection(stored)
    if (withJobs) {
      user.job_category = user.job_category.map((category) =>
        Object.assign(new JobCategoryCollection(category), {
          jobs: category.jobs.map((job) => new JobCollection(job)),
        }),
      )
      user.lines = user.lines.map((line) => ({ ...line }))
    }
    return user
  }

  /** The stored representative, or one with the starting values. */
  async addUser() {
    return new UserCollection(database().get("User", _id) ?? null)
  }

  async getRealmUser(): Promise<Partial<RecordOf<"User">> | undefined> {
    return attempt(() => database().get("User", _id) ?? {}, undefined)
  }

  /** Changes only the given fields. The password goes to protected storage, never into the record. */
  async addOrUpdateUserData({ password, ...patch }: ValuesOf<"User"> & { readonly password?: string }) {
    if (password) await keptPassword.write(password)
    await written((db) => {
      const stored = db.get("User", _id)
      // Only a sign-in sets the defaults. At any other time they would overwrite the last account and the
      // reason of its sign-out.
      const isNew = !stored || (!stored.user_id && patch.user_id)
      const values = { ...patch, _id }
      saveReceived(db, "User", [isNew ? new UserCollection(values)._getForRealm() : values])
    })
  }

  /**
   * Call it before the back office is asked for the representative, and the returned function once the answer
   * is there. It returns the representative's own choice on location tracking if that is newer than the
   * answer: if it was still queued, or made meanwhile.
   */
  rememberTracking() {
    const stored = () => database().get("User", _id)?.location_monitoring
    const before = stored()
    const unsent = database()
      .select("UnSynced", ["payload"], 'type == "events-log" AND payload CONTAINS "PERMISSION_O"')
      .map(({ payload }) => JSON.parse(payload).type)
      .at(-1)
    return (): Pick<ValuesOf<"User">, "location_monitoring"> => {
      const now = stored()
      if (now !== before) return { location_monitoring: now }
      return unsent ? { location_monitoring: unsent === "PERMISSION_ON" } : {}
    }
  }

  thereIsCurrentUser() {
    return attempt(() => Boolean(database().get("User", _id)?.user_id), false)
  }

  isUserLoggedIn() {
    return attempt(() => {
      const user = database().get("User", _id)
      return Boolean(user?.user_id) && user?.logged_out_by !== "LOGGED_OUT_BY_SYSTEM"
    }, false)
  }

  isUserLoggedOutBySystem() {
    return attempt(() => database().get("User", _id)?.logged_out_by === "LOGGED_OUT_BY_SYSTEM", false)
  }

  /** The sign-out by the system. Keeps the user name and company for the next sign-in. */
  logoutUser() {
    return attempt(
      () => changeAccount("User", { ...signedOut, logged_out_by: "LOGGED_OUT_BY_SYSTEM" }),
      false,
    )
  }

  async deleteUser() {
    const isChanged = await changeAccount("User", {
      ...Object.fromEntries(pullMarks.map((mark) => [mark, null])),
      ...signedOut,
      namespace: null,
      name: null,
      user_name: null,
      user_permissions: null,
      profile_pic: null,
      realm_token: null,
      customFields: null,
      lines: [],
      job_category: [],
      job_option: 0,
      location_monitoring: false,
    })
    if (!isChanged) throw missing("representative to delete")
    await keptPassword.remove()
  }

  async updateUserPermissions(flag: keyof RecordOf<"Permissions">, value: boolean) {
    await written((db) => {
      const permissions = db.get("User", _id)?.user_permissions
      if (!permissions) throw missing("permissions")
      db.save("Permissions", { _id: permissions._id, [flag]: value })
    })
    return true
  }

  getMslSales() {
    return attempt(() => [...(database().get("User", _id)?.msl_sales ?? [])], [])
  }

  getWareHouseId() {
    return attempt(() => database().get("User", _id)?.assigned_warehouse ?? undefined, undefined)
  }

  getAccessToken() {
    return attempt(() => database().get("User", _id)?.access_token ?? undefined, undefined)
  }

  getExpToken() {
    return attempt(() => database().get("User", _id)?.exp ?? 0, 0)
  }

  deletePermissions() {
    return isWritten((db) => db.deleteAll("Permissions"))
  }

  /** The sign-out: deletes all records, except counters of documents that were lost with it. */
  deleteAllSchemas() {
    return attempt(async () => {
      await keptPassword.remove()
      await written((db) => {
        const counters = outliving(db)
        db.clear()
        db.saveAll("SerialActivity", counters)
      })
      await database().purge()
      return true
    }, false)
  }
}
