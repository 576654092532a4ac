import { flow, toGenerator } from "mobx-state-tree"
import { AdminHelper } from "../../helpers/admin-helper"
import { RepAdminHelper } from "../../helpers/rep-admin-helper"
import type { Flow } from "../extensions/with-environment"
import { storeModel } from "../store-model"

/** What an admin gets from the back office. Without it, the stored copy goes on serving. */
export const synchronizationAdminStoreModel = storeModel("SynchronizationAdminStore").actions((self) => ({
  updateAdminData: flow(function* (): Flow {
    try {
      const admins = new AdminHelper()
      const answer = yield* toGenerator(self.environment.api.getCurrentAdminById())
      const stored = yield* toGenerator(admins.getAdmin())
      const { adminStore } = self.rootStore
      // He may have signed out meanwhile: nobody brings his record back.
      if (answer.kind !== "ok" || !stored.admin_id) return adminStore.updateAdminData(stored)
      const { admin_id, owner, name, photo, adminPermissions, user_name } = answer.adminData
      const { namespace, access_token, refresh_token } = stored
      const received = { admin_id, owner, name, photo, adminPermissions, user_name }
      const merged = { ...received, namespace, access_token, refresh_token }
      yield admins.createAdmin(merged)
      adminStore.updateAdminData(merged)
    } catch {
      // The screens go on with what they show.
    }
  }),

  getAndSaveReps: flow(function* (): Flow {
    try {
      const answer = yield* toGenerator(self.environment.api.getReps(self.rootStore.authStore.updateUi))
      if (answer.kind === "ok") yield new RepAdminHelper().saveRepsToRealm(answer.reps)
    } catch {
      // The stored ones stay.
    }
  }),
}))
