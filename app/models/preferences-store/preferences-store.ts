import { types } from "mobx-state-tree"
import { withEnvironment } from "../extensions/with-environment"

const role = types.enumeration("Role", ["user", "admin"])

export const PreferencesStoreModel = types
  .model("PreferencesStore", {
    userRole: types.optional(role, "user"),
    /** A representative is signed in. */
    isLogin: false,
    isDeviceHasNotch: false,
    isTablet: false,
  })
  .extend(withEnvironment)
  .actions((self) => ({
    updateUserRole(userRole: typeof role.Type) {
      self.userRole = userRole
    },
    updateIsLogin(isLogin: boolean) {
      self.isLogin = isLogin
    },
    updateIsDeviceHasANotch(isDeviceHasNotch: boolean) {
      self.isDeviceHasNotch = isDeviceHasNotch
    },
    updateIsTablet(isTablet: boolean) {
      self.isTablet = isTablet
    },
    async punksHandler() {},
  }))
