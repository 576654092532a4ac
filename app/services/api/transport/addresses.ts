import { PreferencesHelper } from "../../../helpers/preferences-helper"
import { UserHelper } from "../../../helpers/user-helper"

/** Stands for the signed-in representative's id in the address of a call. The transport fills it in. */
export const CURRENT_USER_ID = "CURRENT_USER_ID"

const ownRecordsOnly = /\b(user|creator\._id)=(CURRENT_USER_ID|[0-9a-f]{24})\b&?/gi
const assignedToMeOnly = /assignedToMe=true/gi

/**
 * Fills in the representative's id. An admin sees all records, so the filters for the representative's own
 * are removed.
 */
export async function addUserIdToRequest(url: string) {
  try {
    if ((await new PreferencesHelper().getUserRole()) === "admin") {
      return url.replace(ownRecordsOnly, "").replace(assignedToMeOnly, "")
    }
    if (!url.includes(CURRENT_USER_ID)) return url
    const { user_id } = await new UserHelper().getUser()
    return url.replace(CURRENT_USER_ID, user_id || CURRENT_USER_ID)
  } catch {
    return url
  }
}
