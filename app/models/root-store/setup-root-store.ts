import { AdminHelper } from "../../helpers/admin-helper"
import { UserHelper } from "../../helpers/user-helper"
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

/** The sign-in store shows who is signed in from the first moment. An admin comes second, so he stays. */
const handOverAccounts = async ({ authStore }: RootStore) => {
  for (const account of [await new UserHelper().getUser(), await new AdminHelper().getAdmin()]) {
    if (Object.keys(account).length === 0) continue
    authStore.updateRealmUser(account)
    authStore.updateAccessToken(account.access_token)
  }
}

/** Called once, while the splash screen shows. */
export const setupRootStore = async () => {
  const rootStore = await restore(await createEnvironment())
  // Without its record the sign-in store keeps its defaults; the set-up store tries again later.
  await handOverAccounts(rootStore).catch(() => {})
  return rootStore
}
