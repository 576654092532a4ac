import { env } from "../../../env"
import { PreferencesHelper } from "../../../helpers/preferences-helper"
import { DEFAULT_API_CONFIG } from "../config"
import { addUserIdToRequest } from "./addresses"
import { logoutUserBecauseExpiredToken } from "./expired-sign-out"
import { addHeadersToRequest } from "./headers"
import { HttpClient, type HttpRequest, sendRequest } from "./http-client"
import { renewToken } from "./renewal"

/** Renewed a little early, so that a long upload doesn't outlive its token. */
const renewedBeforeMs = 120_000

/** The state of the network. Until it is known, the network counts as available. */
export const network: { isConnected?: boolean } = {}

const account = () =>
  new PreferencesHelper().getAdapterUser().catch(() => ({ access_token: "", exp: 0, namespace: "" }))

// With the long time-out: tokens are only renewed online, and a network that has just returned may be slow.
const renew = (token: string) => renewToken(token, DEFAULT_API_CONFIG.timeout, logoutUserBecauseExpiredToken)

const originOf = (address: string) => /^https?:\/\/[^/?#]+/i.exec(address)?.[0].toLowerCase()

/** Whether an address may get the token. The next page of a list can be outside the back office. */
const isBackOffice = (address: string) => {
  const { url, vurodEziUrl, ssoUrl } = DEFAULT_API_CONFIG
  return [url, vurodEziUrl, ssoUrl, env.MEDIA_URL].some((base) => originOf(base) === originOf(address))
}

/** Renews the account's token if it is old. Without a network, the caller would only wait longer. */
export async function renewOldToken() {
  const { access_token, exp } = await account()
  const isOld = Date.now() > Number(exp) - renewedBeforeMs
  if (access_token && isOld && network.isConnected !== false) await renew(access_token)
}

/** Sends in the account's name, and once more with a new token when the back office doesn't take the old one. */
export async function sendSigned(given: HttpRequest) {
  const request = { ...given, url: await addUserIdToRequest(given.url) }
  if (!isBackOffice(request.url)) return sendRequest(request)

  await renewOldToken()
  // The media service keeps the pictures of each company apart.
  const company = request.url.includes("images/upload") && {
    "X-NAME-SPACE": (await account()).namespace ?? undefined,
  }
  const headers = await addHeadersToRequest({ ...request.headers, ...company })
  const result = await sendRequest({ ...request, headers })
  if (result.status !== 401 || !headers.Authorization) return result

  const token = await renew(headers.Authorization)
  return token ? sendRequest({ ...request, headers: { ...headers, Authorization: token } }) : result
}

export const signedClient = (timeout: number) => {
  const client = new HttpClient(DEFAULT_API_CONFIG, timeout)
  client.send = sendSigned
  return client
}

/** For the queue, which itself handles the failure of a write. */
export const queueApi = signedClient(DEFAULT_API_CONFIG.timeout)
