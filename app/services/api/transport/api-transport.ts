import { remembered } from "../../../database/remembered"
import { PreferencesHelper } from "../../../helpers/preferences-helper"
import { generateUUID } from "../../../utils/ids"
import { QueueStorage } from "../../offline/queue-storage"
import { DEFAULT_API_CONFIG } from "../config"
import { addUserIdToRequest } from "./addresses"
import { logoutUserBecauseExpiredToken } from "./expired-sign-out"
import { addHeadersToRequest } from "./headers"
import { HttpClient, type HttpRequest, type HttpResult, sendRequest, storableResult } from "./http-client"
import { renewToken } from "./renewal"
import { detectIfRequestShouldBeStored } from "./storable-requests"

/** Renewed a little early, so that a long upload doesn't outlive its token. */
const renewedBeforeMs = 120_000

type Body = { sync_id: string; time?: number | string; [field: string]: unknown }
/** A write that the queue keeps when it fails. */
type Write = { type: string; request: HttpRequest & { data: Body } }

/** The one way of every request to the back office. */
class Transport {
  private isConnected: boolean | undefined
  /** Storable writes on their way: the queue doesn't know them yet. */
  private readonly underWay = new Set<Write>()

  readonly api = this.configureApi(new HttpClient(DEFAULT_API_CONFIG, DEFAULT_API_CONFIG.timeout))
  /** Fails soon, so that a write made without network is in the queue at once. */
  readonly offlineApi = this.configureApi(new HttpClient(DEFAULT_API_CONFIG, 2000))

  /** Ask for each request anew: the network comes and goes. Until it is known, it counts as there. */
  get() {
    return this.isConnected === false ? this.offlineApi : this.api
  }

  setIsConnected(isConnected: boolean) {
    this.isConnected = isConnected
  }

  configureApi(client: HttpClient) {
    client.send = (request) => this.carry(request)
    return client
  }

  private async carry(given: HttpRequest): Promise<HttpResult> {
    const request = { ...given, url: await addUserIdToRequest(given.url) }
    // The address that the caller gave tells the type, whatever became of it.
    const type = isWrite(given) && detectIfRequestShouldBeStored(given.url, given.method)
    if (!type) return this.sendSigned(request)

    const write = { type, request: { ...request, data: storableBody(given.data) } }
    this.underWay.add(write)
    try {
      const result = await this.sendSigned(write.request)
      await settle(write, result)
      return result
    } finally {
      this.underWay.delete(write)
    }
  }

  /** Sends with the account's token, and once more with a new one when the back office doesn't take the old. */
  private async sendSigned(request: HttpRequest) {
    const { access_token, exp } = await account()
    const isOld = Date.now() > Number(exp) - renewedBeforeMs
    // Without network a renewal would only keep the caller waiting longer.
    if (access_token && isOld && this.isConnected !== false) await this.renew(access_token)

    const headers = await addHeadersToRequest({ ...request.headers })
    const result = await sendRequest({ ...request, headers })
    if (result.status !== 401 || !headers.Authorization) return result

    const token = await this.renew(headers.Authorization)
    return token ? sendRequest({ ...request, headers: { ...headers, Authorization: token } }) : result
  }

  private renew(token: string) {
    return renewToken(token, this.get().timeout, async (role) => {
      // The restart ends every request, so what is under way waits in the queue for the next sign-in.
      for (const write of this.underWay) await new QueueStorage().addUnsyncedRequest(queued(write))
      await logoutUserBecauseExpiredToken(role)
    })
  }
}

export const ApiTransport = new Transport()

const account = () => new PreferencesHelper().getAdapterUser().catch(() => ({ access_token: "", exp: 0 }))

const isWrite = ({ method }: HttpRequest) => method === "post" || method === "put" || method === "patch"

/** What a write needs to wait in the queue, and the journey route on which it was made. */
function storableBody(given: object = {}): Body {
  // A write that waited keeps the route of its own day.
  const body: Partial<Body> = { route: activeRoute(), ...given }
  const { sync_id, time } = body
  return sync_id ? { ...body, sync_id } : { ...body, sync_id: generateUUID(), time: time ?? Date.now() }
}

function activeRoute() {
  try {
    return remembered("Others", "others")?.activeRoute ?? null
  } catch {
    return ""
  }
}

/** The queue holds a write exactly as long as the back office doesn't. */
async function settle(write: Write, result: HttpResult) {
  const queue = new QueueStorage()
  if (result.ok) await queue.removeUnsyncedRequest(write.request.data.sync_id)
  else await queue.addUnsyncedRequest(queued(write, result))
}

const queued = ({ type, request }: Write, result?: HttpResult) => ({
  sync_id: request.data.sync_id,
  type,
  url: request.url,
  method: request.method,
  payload: JSON.stringify(request.data),
  params: JSON.stringify(request.params ?? {}),
  responseData: result ? storableResult(result) : "{}",
  time: Math.trunc(Number(request.data.time)) || Date.now(),
})
