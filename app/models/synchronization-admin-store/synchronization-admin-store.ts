import { written } from "../../database/records"
import { AdminHelper } from "../../helpers/admin-helper"
import { RepAdminHelper } from "../../helpers/rep-admin-helper"
import { reporting } from "../../utils/failures"
import { storeModel } from "../store-model"

/** What an admin gets from the back office. Without it, the stored copy goes on serving. */
export const synchronizationAdminStoreModel = storeModel("SynchronizationAdminStore").actions((self) => ({
  /** Answers whether the back office has told. */
  updateAdminData: () =>
    reporting("refreshing the admin's profile", async () => {
      const admins = new AdminHelper()
      const answer = await self.environment.api.getCurrentAdminById()
      const stored = await admins.getAdmin()
      const { adminStore } = self.rootStore
      // He may have signed out meanwhile: nobody brings his record back.
      if (answer.kind !== "ok" || !stored.admin_id) {
        adminStore.updateAdminData(stored)
        return false
      }
      const { admin_id, owner, name, photo, adminPermissions, user_name } = answer.adminData
      const { namespace, access_token, refresh_token } = stored
      const received = { admin_id, owner, name, photo, adminPermissions, user_name }
      // Not his tokens: they may have been renewed in this moment.
      await admins.createAdmin(received)
      adminStore.updateAdminData({ ...received, namespace, access_token, refresh_token })
      return true
    }),

  getAndSaveReps: () =>
    reporting("bringing the representatives", async (): Promise<void> => {
      const answer = await self.environment.api.getReps(self.rootStore.authStore.updateUi)
      if (answer.kind !== "ok") return
      await new RepAdminHelper().saveRepsToRealm(answer.reps)
      // Whoever didn't come has left the company: nobody gives him work any more.
      const ids = answer.reps.map(({ _id }) => _id)
      await written((db) =>
        db.updateAll("RepAdmin", { disabled: true }, "NOT _id IN $0 AND disabled != true", ids),
      )
    }),
}))
