import { DB } from "../../database"
import { AdminHelper } from "../../helpers/admin-helper"
import { sweepFiles } from "../../helpers/kept-files-helper"
import { UserHelper } from "../../helpers/user-helper"
import { development } from "../../platform/development"
import { storage } from "../../platform/storage"
import { createEnvironment, type Environment } from "../environment"
import { createRootStore, type RootStore } from "./root-store"

const restore = async (environment: Environment) => {
  try {
    return createRootStore(environment, JSON.parse((await storage.read("root")) ?? "{}"))
  } catch {
    return createRootStore(environment)
  }
}

/** The first screen depends on who is signed in, so the sign-in store has to know it before. */
const handOverAccounts = async ({ adminStore, authStore, representativeStore }: RootStore) => {
  // The admin comes last: with both records on the phone, the admin is the one who is signed in.
  for (const account of [await new UserHelper().getUser(), await new AdminHelper().getAdmin()]) {
    if (Object.keys(account).length === 0) continue
    authStore.updateRealmUser(account)
    authStore.updateAccessToken(account.access_token)
  }
  await authStore.restoreSignIn()
  if (authStore.isLogin) await representativeStore.getAndUpdateCurrentRepData()
  if (authStore.isLoginAsAdmin) adminStore.updateAdminData(await new AdminHelper().getAdmin())
}

/** Called once, while the splash screen shows. */
export const setupRootStore = async () => {
  void sweepFiles()
  const rootStore = await restore(await createEnvironment())
  // Without their records the stores keep their defaults, and the sign-in screen comes first.
  await handOverAccounts(rootStore).catch(() => {})
  // While developing, the console of the browser can look into every store and record.
  if (development.isOn) Object.assign(globalThis, { stores: rootStore, DB })
  return rootStore
}

/** Creates the stores that have work to do from the start. The others are created when first used. */
export const startStores = (rootStore: RootStore) => {
  const starting = ["setupStore", "networkInfoStore", "languageStore", "mapStore", "settingsStore"] as const
  for (const key of starting) void rootStore[key]
  rootStore.setupStore.refreshAgain(true)
}
