import { PreferencesHelper } from "../../../helpers/preferences-helper"
import { UserHelper } from "../../../helpers/user-helper"

/** Calls write it where an address names the signed-in representative; the transport fills it in. */
export const CURRENT_USER_ID = "CURRENT_USER_ID"

const ownRecordsOnly = /\b(user|creator\._id)=(CURRENT_USER_ID|[0-9a-f]{24})\b&?/gi
const assignedToMeOnly = /assignedToMe=true/gi

/** An admin sees everybody's records, so the filters for the representative's own go. */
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
