import { flow, toGenerator, types } from "mobx-state-tree"
import { type AdminRep, RepAdminHelper } from "../../helpers/rep-admin-helper"
import { storeModel } from "../store-model"

/** The company's representatives, for the pickers of an admin. */
export const AdminRepsStoreModel = storeModel("AdminRepsStore")
  .props({ reps: types.frozen<readonly AdminRep[]>([]) })
  .actions((self) => ({
    /** Takes a query such as "disabled == false"; without one it shows all. */
    getReps: flow(function* (query?: string) {
      self.reps = yield* toGenerator(new RepAdminHelper().getRepsFromRealm(query))
    }),
  }))
