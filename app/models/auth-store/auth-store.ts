import { types } from "mobx-state-tree"
import type { StoredAdmin } from "../../helpers/admin-helper"
import type { StoredUser } from "../../helpers/user-helper"
import { plannedStore } from "../store-model"

export const AuthStoreModel = plannedStore("AuthStore", "logoutUser", "updateOneSignal")
  .props({
    isLogin: false,
    isLoginAsAdmin: false,
    realmUser: types.frozen<StoredUser | StoredAdmin | null>(null),
    accessToken: "",
    modules: types.optional(types.array(types.string), []),
    progress: 0,
    progressCount: "",
  })
  .actions((self) => ({
    updateIsLogin(isLogin: boolean) {
      self.isLogin = isLogin
    },
    updateIsLoginAsAdmin(isLoginAsAdmin: boolean) {
      self.isLoginAsAdmin = isLoginAsAdmin
    },
    updateRealmUser(user: StoredUser | StoredAdmin | null) {
      self.realmUser = user
    },
    updateAccessToken(token?: string | null) {
      self.accessToken = token ?? ""
    },
    updateModules(modules?: readonly string[] | null) {
      self.modules.replace([...(modules ?? [])])
    },
    updateUi(total: number, done: number) {
      self.progress = Math.round((100 * done) / total)
      self.progressCount = `${done}/${total}`
    },
  }))
