/*
 * Keeps the admin's record as one frozen value, empty at first, which an update replaces as a
 * whole instead of merging.
 */
import { types } from "mobx-state-tree"
import type { ValuesOf } from "../../database/engine/types"
import { storeModel } from "../store-model"

/** The signed-in admin, for the screens. */
export const AdminStoreModel = storeModel("AdminStore")
  .props({ adminData: types.frozen<ValuesOf<"Admin">>({}) })
  .actions((self) => ({
    updateAdminData(admin: ValuesOf<"Admin">) {
      self.adminData = admin
    },
  }))
