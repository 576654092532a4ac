import { keptPassword } from "../database/kept-password"
import { openTestDatabase } from "../database/testing"
import { AdminHelper } from "./admin-helper"
import { PreferencesHelper } from "./preferences-helper"
import { saveOneSignalIdsToRealm } from "./push-ids"
import { SettingsHelper } from "./settings-helper"
import { UserHelper } from "./user-helper"

const signIn = {
  user_id: "u1",
  access_token: "token",
  refresh_token: "refresh",
  realm_token: "sync",
  namespace: "bakery",
  user_name: "rana",
  password: "secret",
  logged_out_by: "NONE",
  exp: 5,
  modules: ["Sales"],
}

const users = new UserHelper()
const admins = new AdminHelper()
const preferences = new PreferencesHelper()

let db: Awaited<ReturnType<typeof openTestDatabase>>
beforeEach(async () => {
  db = await openTestDatabase()
  await keptPassword.remove()
})

const state = async () => ({
  isThere: await users.thereIsCurrentUser(),
  isIn: await users.isUserLoggedIn(),
  isOutBySystem: await users.isUserLoggedOutBySystem(),
})

test("without a representative every answer is nothing, and nothing fails", async () => {
  expect(await state()).toEqual({ isThere: false, isIn: false, isOutBySystem: false })
  expect(await users.getUser()).toEqual({})
  expect(await Promise.all([users.getAccessToken(), users.getWareHouseId(), users.getMslSales()])).toEqual([
    undefined,
    undefined,
    [],
  ])
  expect([await users.getExpToken(), await users.logoutUser(), await admins.getTokens()]).toEqual([
    0,
    false,
    undefined,
  ])
  expect(await preferences.getAdapterUser()).toEqual({ userRole: "user" })
  expect(await saveOneSignalIdsToRealm({ pushToken: "p" })).toBe(false)
})

test("the sign-out by the system keeps who was signed in, whatever is written meanwhile", async () => {
  await users.addOrUpdateUserData(signIn)
  await users.addOrUpdateUserData({ name: "Rana", clients_last_updated: "7" })
  expect(await state()).toEqual({ isThere: true, isIn: true, isOutBySystem: false })

  expect(await users.logoutUser()).toBe(true)
  // A pull that was still under way stores its mark.
  await users.addOrUpdateUserData({ products_last_updated: "8" })
  expect(await state()).toEqual({ isThere: false, isIn: false, isOutBySystem: true })
  expect(await users.getUser()).toMatchObject({
    name: "Rana",
    namespace: "bakery",
    products_last_updated: "8",
  })

  await users.addOrUpdateUserData(signIn)
  expect(await users.getUser()).toMatchObject({ name: "", logged_out_by: "NONE", clients_last_updated: "7" })
})

test("the password is only ever in protected storage, until somebody signs out", async () => {
  await users.addOrUpdateUserData(signIn)
  expect(await keptPassword.read()).toBe("secret")
  expect(JSON.stringify(db.list("User"))).not.toContain("secret")
  await users.logoutUser()
  expect(await keptPassword.read()).toBe("secret")

  expect(await users.deleteAllSchemas()).toBe(true)
  expect([await keptPassword.read(), db.list("User").length]).toEqual([null, 0])
})

test("deleting the representative leaves an empty record", async () => {
  await users.addOrUpdateUserData({ ...signIn, customFields: "{}", user_permissions: { _id: "p" } })
  expect(await users.updateUserPermissions("rep_can_add_client", true)).toBe(true)
  expect((await users.getUser()).permissions?.repCanAddClient).toBe(true)
  await users.deleteUser()
  expect(db.get("User", "LOCALE_USER")).toMatchObject({
    namespace: null,
    user_permissions: null,
    sales_last_updated: null,
  })
  await expect(users.updateUserPermissions("rep_can_add_client", true)).rejects.toThrow("permissions")
})

test("jobs come as objects, apart from what is stored", async () => {
  await users.addOrUpdateUserData({
    ...signIn,
    job_category: [{ _id: "c", jobs: [{ _id: "j", type: 3 }] }],
    lines: [{ _id: "l", name: "Bread", createdAt: "", updatedAt: "" }],
  })
  const user = await users.getUser(true)
  db.save("ProductLine", { _id: "l", name: "Cakes" })
  expect(user.lines?.map(({ name }) => name)).toEqual(["Bread"])
  expect(user.job_category?.[0]?.jobs[0]).toMatchObject({ type: 3, updateRealm: expect.any(Function) })
})

test("the account of the role answers, and always as it is now", async () => {
  await users.addOrUpdateUserData(signIn)
  await admins.addOrUpdateAdminData({ admin_id: "a1", exp: 9 })
  expect((await preferences.getAdapterUser()).exp).toBe(5)
  await users.addOrUpdateUserData({ exp: 6, user_permissions: { _id: "p" } })
  expect((await preferences.getAdapterUser()).exp).toBe(6)
  await users.updateUserPermissions("rep_can_add_client", true)
  expect((await preferences.getAdapterUser()).user_permissions?.rep_can_add_client).toBe(true)
  ;(await preferences.getAdapterUser("modules"))?.push("Forms")
  expect(await preferences.getAdapterUser("modules")).toEqual(["Sales"])

  await preferences.updateUserRole("admin")
  expect(await preferences.getAdapterUser()).toMatchObject({ admin_id: "a1", exp: 9, userRole: "admin" })
  expect(await saveOneSignalIdsToRealm({ userId: "n1" })).toBe(true)
  expect(await preferences.getAdapterUser("notifications_id")).toBe("n1")
  expect((await users.getUser()).notifications_id).toBeNull()
})

test("an admin whom the system signed out stays known", async () => {
  expect(await admins.updateAdminProp("name", "Sami")).toBe(false)
  await admins.createAdmin({ _id: "", admin_id: "a1", namespace: "bakery", access_token: "t" })
  expect([await admins.isAdminLoggedIn(), await admins.updateAdminProp("name", "Sami")]).toEqual([true, true])
  await admins.logoutAdminBySys()
  expect([await admins.isAdminLoggedIn(), await admins.isAdminLoggedOutBySys()]).toEqual([false, true])
  expect(await admins.getAdmin()).toMatchObject({ namespace: "bakery", name: "Sami", access_token: null })
  await admins.deleteAdmin()
  expect(await admins.getAdmin()).toEqual({})
})

test("the settings are stored with their four parts", async () => {
  const settings = new SettingsHelper()
  await expect(settings.getSettings()).rejects.toBeUndefined()
  await settings.addSettings({
    live_location: { _id: "l", is_liveLocation_enabled: true, from: "0", to: "0" },
    visit: { _id: "visit" },
  })
  expect(await settings.getSettings()).toMatchObject({
    _id: "SETTING_APP",
    live_location: { from: "0" },
    visit: { manual_product_line_selection: false },
  })
  // A setting that the company filled in wrongly doesn't block the others.
  const received: object = { live_location: { _id: "l", from: "9", is_liveLocation_enabled: "perhaps" } }
  await settings.addSettings({ ...received, visit: { _id: "visit", manual_product_line_selection: true } })
  expect(await settings.getSettings()).toMatchObject({
    live_location: { from: "9", is_liveLocation_enabled: true },
    visit: { manual_product_line_selection: true },
  })
  settings.deleteSettings()
  expect([db.list("Settings").length, db.list("LiveLocationSettings").length]).toEqual([0, 0])
})
