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

/** What is known of the network. Until it is known, it counts as there. */
export const network: { isConnected?: boolean } = {}

const account = () =>
  new PreferencesHelper().getAdapterUser().catch(() => ({ access_token: "", exp: 0, namespace: "" }))

// Nobody renews without a network, and where one has just come back it may be slow.
const renew = (token: string) => renewToken(token, DEFAULT_API_CONFIG.timeout, logoutUserBecauseExpiredToken)

const originOf = (address: string) => /^https?:\/\/[^/?#]+/i.exec(address)?.[0].toLowerCase()

/** The next page of a list can be anywhere, but the token opens only the back office. */
const isBackOffice = (address: string) => {
  const { url, vurodEziUrl, ssoUrl } = DEFAULT_API_CONFIG
  return [url, vurodEziUrl, ssoUrl, env.MEDIA_URL].some((base) => originOf(base) === originOf(address))
}

/** Has the account's token renewed where it is old. Without network that would only keep the caller waiting longer. */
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

/** For the queue, which itself decides what becomes of a write. */
export const queueApi = signedClient(DEFAULT_API_CONFIG.timeout)
