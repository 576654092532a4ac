import { changeAccount } from "./accounts"
import { attempt } from "./attempt"
import { PreferencesHelper } from "./preferences-helper"

/** Stores the push service's ids in the record of the signed-in account. Returns whether they were stored. */
export const saveOneSignalIdsToRealm = ({ pushToken = "", userId = "" }) =>
  attempt(async () => {
    const role = await new PreferencesHelper().getUserRole()
    const ids = { notifications_push_token: pushToken, notifications_id: userId }
    return role === "admin" ? changeAccount("Admin", ids) : changeAccount("User", ids)
  }, false)
