import AsyncStorage from "@react-native-async-storage/async-storage"
import { openTestDatabase } from "../../database/testing"
import { AdminHelper } from "../../helpers/admin-helper"
import { PreferencesHelper } from "../../helpers/preferences-helper"
import { UserHelper } from "../../helpers/user-helper"
import { setupRootStore } from "./setup-root-store"

const user = { user_id: "u", user_name: "rana", access_token: "hers" }
const admin = { admin_id: "a", user_name: "omar", access_token: "his", modules: ["CMMS"] }

test.each([
  { title: "nobody", token: "", isIn: [false, false] },
  { title: "a representative", user, login: "YES", token: "hers", isIn: [true, false] },
  { title: "a representative whom the system signed out", user, token: "hers", isIn: [false, false] },
  { title: "an admin", admin, login: "YES", token: "his", isIn: [false, true] },
  { title: "an admin after a representative", user, admin, login: "YES", token: "his", isIn: [true, true] },
  {
    title: "a representative, beside a broken snapshot",
    user,
    login: "YES",
    root: "{",
    token: "hers",
    isIn: [true, false],
  },
])(
  "the first screen knows $title",
  async ({ user: storedUser, admin: storedAdmin, login, root, token, isIn }) => {
    await openTestDatabase()
    await AsyncStorage.clear()
    await new PreferencesHelper().updateUserRole(storedAdmin ? "admin" : "user")
    if (storedUser) await new UserHelper().addOrUpdateUserData(storedUser)
    if (storedAdmin) await new AdminHelper().addOrUpdateAdminData(storedAdmin)
    if (login) await AsyncStorage.setItem("login", login)
    if (root) await AsyncStorage.setItem("root", root)

    const { authStore } = await setupRootStore()
    expect(authStore.accessToken).toBe(token)
    expect(authStore.realmUser?.access_token ?? "").toBe(token)
    expect([authStore.isLogin, authStore.isLoginAsAdmin]).toEqual(isIn)
    expect([...authStore.modules]).toEqual(storedAdmin?.modules ?? [])
  },
)
