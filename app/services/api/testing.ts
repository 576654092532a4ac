import { type Options, startBackOffice } from "../../../back-office/server"
import type { Received } from "../../../back-office/world"
import { openTestDatabase } from "../../database/testing"
import { PreferencesHelper } from "../../helpers/preferences-helper"
import { UserHelper } from "../../helpers/user-helper"
import { Api } from "."

/** Starts a stand-in back office and points this test file's application to it. */
export async function startTestOffice(options: Options = {}) {
  const office = await startBackOffice({ clients: 30, ...options })
  globalThis.orvantaSettings = { backOffice: office.url }
  const close = async () => {
    await office.close()
    // Requests that are still open fail now, and would load modules after the end of the test file.
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  return { ...office, close }
}

/** A phone with an empty database on which the demo representative of a company signs in. */
export async function signedInPhone(namespace: string) {
  await openTestDatabase()
  const api = new Api()
  const { login } = await api.login(namespace, "rep", "orvanta")
  await new PreferencesHelper().updateUserRole("user")
  await new UserHelper().addOrUpdateUserData({
    namespace,
    user_id: login.userId,
    access_token: login.accessToken,
    refresh_token: login.refreshToken,
    exp: login.exp,
    realm_token: login.realm_token,
  })
  return { api, userId: login.userId, token: login.accessToken }
}

/** A call as one line: "GET /sales/client?page=1". */
export function requestLine({ method, path, query }: Received) {
  const pairs = Object.entries(query).map(([key, value]) => `${key}=${value}`)
  return `${method} ${path}${pairs.length ? "?" : ""}${pairs.join("&")}`
}
