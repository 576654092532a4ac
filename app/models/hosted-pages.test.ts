import { AdminHelper } from "../helpers/admin-helper"
import { UserHelper } from "../helpers/user-helper"
import { locale } from "../platform/locale"
import { signedInPhone, startTestOffice } from "../services/api/testing"
import { Environment } from "./environment"
import { type HostedPage, pageAddress, readPageTokens } from "./hosted-pages"
import { createRootStore } from "./root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())
afterEach(() => {
  delete process.env.EXPO_PUBLIC_ORVANTA_PAGES_URL
  jest.restoreAllMocks()
})

const phone = async () => {
  const { api, token, userId } = await signedInPhone("pages")
  const stores = createRootStore(new Environment(api))
  await stores.representativeStore.getCurrentData()
  return { stores, token, userId }
}

test.each<{ page: HostedPage; isRTL: boolean; isAdmin?: boolean; address: string }>([
  { page: "reports", isRTL: false, address: "/reports?repId=ID&token=TOKEN&env=dev" },
  { page: "dashboards", isRTL: true, address: "/ar/dashboards?repId=ID&token=TOKEN&env=dev" },
  { page: "timeline", isRTL: true, address: "/timeline?repId=ID&token=TOKEN&env=dev" },
  {
    page: "history",
    isRTL: false,
    address: "/timeline?repId=ID&token=TOKEN&env=dev&repCanAccessSharedHistory=true&client=c1",
  },
  {
    page: "reports",
    isRTL: true,
    isAdmin: true,
    address: "/ar/reports?isAdmin=true&token=admin-access&refreshToken=admin-refresh&env=dev",
  },
])("$page opens at $address", async ({ page, isRTL, isAdmin = false, address }) => {
  const { stores, token, userId } = await phone()
  jest.replaceProperty(locale, "isRTL", isRTL)
  stores.mapStore.updateSelectedClientData({ client_id: "c1" } as never)
  stores.authStore.updateIsLoginAsAdmin(isAdmin)
  await new AdminHelper().addOrUpdateAdminData({
    access_token: "admin-access",
    refresh_token: "admin-refresh",
  })
  const opened = pageAddress(stores, page, await readPageTokens(isAdmin))
  expect(opened?.replace(token, "TOKEN").replace(userId, "ID")).toBe(`${office.url}/pages${address}`)
})

test("who opens a page after a night gets a new token for it", async () => {
  const { token } = await phone()
  expect(await readPageTokens(false)).toEqual({ access: token })
  await new UserHelper().addOrUpdateUserData({ exp: Date.now() - 1 })
  const { access } = await readPageTokens(false)
  expect(access).toBe(await new UserHelper().getAccessToken())
  expect(access).not.toBe(token)
})

test("a token goes only where nobody can read it on the way", async () => {
  const { stores, token } = await phone()
  const open = (host: string) => {
    process.env.EXPO_PUBLIC_ORVANTA_PAGES_URL = host
    return pageAddress(stores, "timeline", { access: token })
  }
  expect(open("https://pages.example/")).toMatch("https://pages.example/timeline?")
  expect(open("http://pages.example")).toBeUndefined()
  expect(open(`${office.url}0`)).toBeUndefined()
})
