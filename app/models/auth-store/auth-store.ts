import { types } from "mobx-state-tree"
import { keptPassword } from "../../database/kept-password"
import { AdminHelper, type StoredAdmin } from "../../helpers/admin-helper"
import { PreferencesHelper } from "../../helpers/preferences-helper"
import { setupBugSnag } from "../../helpers/user-data"
import { type StoredUser, UserHelper } from "../../helpers/user-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import { reportError } from "../../platform/crash-reporter"
import { restartApp } from "../../platform/restart"
import { secrets } from "../../platform/secrets"
import { storage } from "../../platform/storage"
import { readableFailure } from "../../utils/failures"
import { confirmed, showAlert, showFailure } from "../../utils/toast"
import { setters } from "../extensions/setters"
import {
  deleteAccount,
  deleteFileOrDirectory,
  findKeptAccount,
  isSameAccount,
  type PhoneAccount,
} from "./phone-account"
import { SignInProgress } from "./progress"
import { signInAdmin, signInRepresentative } from "./sign-in"

const credentialsKey = "credentials"

/**
 * An iPhone keeps the remembered sign-in when the application is removed. Delete it after a new installation:
 * the phone may have another owner, who must not find the password.
 */
const readCredentials = async () => {
  const installed = "installed"
  if (await storage.read(installed)) return secrets.read(credentialsKey)
  await secrets.remove(credentialsKey)
  // If an account is signed in, this is an update of an older version: keep the password.
  if (!(await storage.read("login"))) await keptPassword.remove()
  await storage.write(installed, "YES")
  return null
}

/** Signs representatives and admins in and out, and holds the account that is signed in. */
export const AuthStoreModel = SignInProgress.named("AuthStore")
  .props({
    /** A representative is signed in. */
    isLogin: false,
    isLoginAsAdmin: false,
    /** The record of the signed-in account. */
    realmUser: types.frozen<StoredUser | StoredAdmin | null>(null),
    accessToken: "",
    modules: types.optional(types.array(types.string), []),
    remmberMe: false,
    /** The remembered sign-in as JSON, from protected storage. */
    credentials: "",
  })
  .volatile(() => ({
    /** The account that the system signed out. It has to sign in again before any other can. */
    keptAccount: undefined as PhoneAccount | undefined,
  }))
  .views((self) => ({
    get isSignedIn() {
      return self.isLogin || self.isLoginAsAdmin
    },
    isKeptOut: (account: PhoneAccount) =>
      self.keptAccount !== undefined && !isSameAccount(self.keptAccount, account),
  }))
  .actions((self) => ({
    ...setters(self, {
      updateKeptAccount: "keptAccount",
      updateIsLogin: "isLogin",
      updateIsLoginAsAdmin: "isLoginAsAdmin",
      updateRealmUser: "realmUser",
      updateCredentials: "credentials",
    }),
    updateAccessToken(token?: string | null) {
      self.accessToken = token ?? ""
    },
    updateModules(modules?: readonly string[] | null) {
      self.modules.replace([...(modules ?? [])])
    },
    updateRemmberMe() {
      self.remmberMe = !self.remmberMe
    },
  }))
  .actions((self) => ({
    /** Restores the account that was signed in when the application ended. */
    async restoreSignIn() {
      if (!(await storage.read("login"))) return
      if (await new UserHelper().isUserLoggedIn()) self.updateIsLogin(true)
      const admins = new AdminHelper()
      if (!(await admins.isAdminLoggedIn())) return
      self.updateModules((await admins.getAdmin()).modules)
      self.updateIsLoginAsAdmin(true)
    },
  }))
  .actions((self) => ({
    async afterCreate() {
      try {
        self.updateCredentials((await readCredentials()) ?? "")
        await self.restoreSignIn()
        if (self.isSignedIn) await setupBugSnag()
      } catch (error) {
        showFailure(error)
      }
    },

    async remmberMef(namespace: string, username: string, password: string) {
      if (!self.remmberMe) return secrets.remove(credentialsKey)
      await secrets.write(credentialsKey, JSON.stringify({ namespace, username, password }))
    },

    /** Stores that an account is signed in, for the next start. */
    async saveLoginKey() {
      try {
        await storage.write("login", "YES")
        const isClockRight = await self.rootStore.networkInfoStore.checkServerTime()
        if (!isClockRight) await storage.write("wasOffline", "Yes")
      } catch (error) {
        reportError("keeping the sign-in", error)
      }
    },

    async findKeptAccount() {
      const role = (await new PreferencesHelper().getUserRole()) === "admin" ? "admin" : "user"
      self.updateKeptAccount(await findKeptAccount(role))
    },

    login: (namespace: string, userName: string, password: string, isTest = false): Promise<void> =>
      signInRepresentative(self.rootStore, { namespace, userName, password }, isTest),
    loginAsAdmin: (namespace: string, userName: string, password: string): Promise<void> =>
      signInAdmin(self.rootStore, { namespace, userName, password }),

    /** Sends the phone's ids for notifications to the back office, unless it has them already. */
    async updateOneSignal(pushToken: string, notificationId: string) {
      try {
        const { userRole, notifications_id, admin_id } = await new PreferencesHelper().getAdapterUser()
        if (notifications_id === notificationId) return
        const { api } = self.environment
        if (userRole === "admin") await api.updateAdminOneSignalInfo(admin_id ?? "", notificationId)
        else await api.putOneSignalInfo(pushToken, notificationId)
      } catch {
        // Not reported: pushes are addressed to the account. These ids only name the phone for the company.
      }
    },

    deleteFileOrDirectory,
    deleteAndLogout: deleteAccount,
    restartApplication: restartApp,
  }))
  .actions((self) => {
    let isLeaving = false
    const signOut = async () => {
      // A second press would fail to delete the records, which are gone already, and show an error.
      if (isLeaving) return
      isLeaving = true
      const { preferencesStore } = self.rootStore
      const { isLogin } = preferencesStore
      try {
        preferencesStore.updateIsLogin(false)
        await self.deleteAndLogout(true)
        await self.restartApplication()
      } catch (error) {
        isLeaving = false
        // The account is still signed in: the network and the location service must be followed again.
        preferencesStore.updateIsLogin(isLogin)
        void showAlert({ message: readableFailure(error).message })
      }
    }

    return {
      /** Asks for confirmation while a visit is open, unless the user has confirmed the sign-out already. */
      async logoutUser(isConfirmed = false) {
        const isAsked = !isConfirmed && (await new VisitHelper().thereIsOngoingVisit())
        if (isAsked && !(await confirmed({ messageTx: "mapViewScreen.thereIsCurrentVisit" }))) return
        await signOut()
      },
    }
  })
