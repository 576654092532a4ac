import { written } from "../../database/records"
import { AdminHelper } from "../../helpers/admin-helper"
import { RepAdminHelper } from "../../helpers/rep-admin-helper"
import { reporting } from "../../utils/failures"
import { storeModel } from "../store-model"

/** Fetches an admin's data from the back office. After a failure, the stored copy stays in use. */
export const synchronizationAdminStoreModel = storeModel("SynchronizationAdminStore").actions((self) => ({
  /** Answers whether the profile came. */
  updateAdminData: () =>
    reporting("refreshing the admin's profile", async () => {
      const admins = new AdminHelper()
      const answer = await self.environment.api.getCurrentAdminById()
      const stored = await admins.getAdmin()
      const { adminStore } = self.rootStore
      // The admin may have signed out meanwhile: don't store the record again.
      if (answer.kind !== "ok" || !stored.admin_id) {
        adminStore.updateAdminData(stored)
        return false
      }
      const { admin_id, owner, name, photo, adminPermissions, user_name } = answer.adminData
      const { namespace, access_token, refresh_token } = stored
      const received = { admin_id, owner, name, photo, adminPermissions, user_name }
      // Without the tokens: they may just have been renewed.
      await admins.createAdmin(received)
      adminStore.updateAdminData({ ...received, namespace, access_token, refresh_token })
      return true
    }),

  getAndSaveReps: () =>
    reporting("bringing the representatives", async (): Promise<void> => {
      const answer = await self.environment.api.getReps(self.rootStore.authStore.updateUi)
      if (answer.kind !== "ok") return
      await new RepAdminHelper().saveRepsToRealm(answer.reps)
      // Representatives who didn't come have left the company, and get no more work.
      const ids = answer.reps.map(({ _id }) => _id)
      await written((db) =>
        db.updateAll("RepAdmin", { disabled: true }, "NOT _id IN $0 AND disabled != true", ids),
      )
    }),
}))
