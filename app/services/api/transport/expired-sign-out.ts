import { DB } from "../../../database"
import { AdminHelper } from "../../../helpers/admin-helper"
import { UserHelper } from "../../../helpers/user-helper"
import { location } from "../../../platform/location"
import { restartApp } from "../../../platform/restart"
import { storage } from "../../../platform/storage"
import { supportChat } from "../../../platform/support-chat"

/**
 * Signs out an account whose token the back office doesn't renew any more. Its name and company stay for the next
 * sign-in, and so does its work: what wasn't sent yet, and the running visit, which then goes on where it was.
 */
export async function logoutUserBecauseExpiredToken(role: string) {
  // An account that is still signed in after the restart would be signed out and restarted without end.
  const isSignedOut =
    role === "admin" ? await new AdminHelper().logoutAdminBySys() : await new UserHelper().logoutUser()
  if (!isSignedOut) return

  const steps: (() => unknown)[] = [() => storage.remove("login")]
  if (role !== "admin") {
    steps.push(
      () => location.stop(),
      () => DB.removeAllListener(),
      () => supportChat.signOut(),
    )
  }
  for (const step of steps) {
    try {
      await step()
    } catch {
      // The restart must follow in any case. After it, a step that failed does no harm.
    }
  }
  await restartApp()
}
