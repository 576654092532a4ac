import { DB } from "../../../database"
import { database } from "../../../database/records"
import { AdminHelper } from "../../../helpers/admin-helper"
import { UserHelper } from "../../../helpers/user-helper"
import { restartApp } from "../../../platform/restart"
import { storage } from "../../../platform/storage"
import { supportChat } from "../../../platform/support-chat"
import { withinTime } from "./time-limit"

/**
 * Signs out an account whose token the back office doesn't renew any more. Its name and company stay for the next
 * sign-in, and so does everything that wasn't sent yet.
 */
export async function logoutUserBecauseExpiredToken(role: string) {
  // Still signed in after the restart, it would be signed out and restarted for ever.
  const isSignedOut =
    role === "admin" ? await new AdminHelper().logoutAdminBySys() : await new UserHelper().logoutUser()
  if (!isSignedOut) return

  const steps: (() => unknown)[] = [() => storage.remove("login")]
  if (role !== "admin") {
    steps.push(
      () => database().deleteAll("Visit"),
      () => DB.removeAllListener(),
      () => withinTime(5000, "The support chat doesn't answer", () => supportChat.signOut()),
    )
  }
  for (const step of steps) {
    try {
      await step()
    } catch {
      // The restart must come in any case; a step that is left over does no harm after it.
    }
  }
  await restartApp()
}
