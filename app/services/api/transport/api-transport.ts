import { attempt } from "../../../helpers/attempt"
import { PreferencesHelper } from "../../../helpers/preferences-helper"
import { generateUUID } from "../../../utils/ids"
import { isWaitedFor, mustWait } from "../../offline/order"
import { activeRoute, noteTurn, type QueuedRequest, QueueStorage } from "../../offline/queue-storage"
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
type Write = HttpRequest & { data: Body }

/** The one way of every request to the back office. */
class Transport {
  private isConnected: boolean | undefined

  readonly api = this.configureApi(new HttpClient(DEFAULT_API_CONFIG, DEFAULT_API_CONFIG.timeout))
  /** Fails soon, so that a write made without network is in the queue at once. */
  readonly offlineApi = this.configureApi(new HttpClient(DEFAULT_API_CONFIG, 2000))
  /** For the replay of the queue, which itself decides what becomes of a write. */
  readonly queueApi = this.configureApi(new HttpClient(DEFAULT_API_CONFIG, DEFAULT_API_CONFIG.timeout), true)

  /** Ask for each request anew: the network comes and goes. Until it is known, it counts as there. */
  get() {
    return this.isConnected === false ? this.offlineApi : this.api
  }

  setIsConnected(isConnected: boolean) {
    this.isConnected = isConnected
  }

  configureApi(client: HttpClient, isForQueue = false) {
    client.send = async (given) => {
      const request = { ...given, url: await addUserIdToRequest(given.url) }
      // The address that the caller gave tells the type, whatever became of it.
      const type = !isForQueue && isWrite(given) && detectIfRequestShouldBeStored(given.url, given.method)
      if (!type) return this.sendSigned(request)
      const write = { ...request, data: storableBody(given.data) }
      return this.sendKept(write, queued(type, write))
    }
    return client
  }

  /** The queue keeps a write before it leaves, since the process may end at any moment, until it has arrived. */
  private async sendKept(write: Write, request: QueuedRequest) {
    const queue = new QueueStorage()
    let isThereWork = true
    try {
      const isKept = await queue.lend(request)
      // Sent all the same, it could arrive although its maker has to believe that it is lost.
      if (isKept !== true) throw isKept
      const reason = await attempt(() => mustWait(request, write.data.visit_id), undefined)
      const result = reason ? unsent(write, reason) : await this.sendSigned(write)
      noteTurn(request.sync_id, result.ok)
      if (result.ok) {
        await queue.removeUnsyncedRequest(request.sync_id)
        isThereWork = isWaitedFor(request)
        return result
      }
      await queue.updateUnsyncedRequestData(request.sync_id, { responseData: storableResult(result) })
      return result
    } finally {
      queue.release(request.sync_id, isThereWork)
    }
  }

  /** Sends with the account's token, and once more with a new one when the back office doesn't take the old. */
  private async sendSigned(request: HttpRequest) {
    const { access_token, exp, namespace } = await account()
    const isOld = Date.now() > Number(exp) - renewedBeforeMs
    // Without network a renewal would only keep the caller waiting longer.
    if (access_token && isOld && this.isConnected !== false) await this.renew(access_token)

    // The media service keeps the pictures of each company apart.
    const company = request.url.includes("images/upload") && { "X-NAME-SPACE": namespace ?? undefined }
    const headers = await addHeadersToRequest({ ...request.headers, ...company })
    const result = await sendRequest({ ...request, headers })
    if (result.status !== 401 || !headers.Authorization) return result

    const token = await this.renew(headers.Authorization)
    return token ? sendRequest({ ...request, headers: { ...headers, Authorization: token } }) : result
  }

  private renew(token: string) {
    // Nobody renews without a network, and where one has just come back it may be slow.
    return renewToken(token, this.api.timeout, logoutUserBecauseExpiredToken)
  }
}

export const ApiTransport = new Transport()

const account = () =>
  new PreferencesHelper().getAdapterUser().catch(() => ({ access_token: "", exp: 0, namespace: "" }))

const isWrite = ({ method }: HttpRequest) => method === "post" || method === "put" || method === "patch"

/** What a write needs to wait in the queue, and the journey route on which it was made. */
function storableBody(given: object = {}): Body {
  // A write that waited keeps the route of its own day.
  const body: Partial<Body> = { route: activeRoute(), ...given }
  const { sync_id, time } = body
  return sync_id ? { ...body, sync_id } : { ...body, sync_id: generateUUID(), time: time ?? Date.now() }
}

/** The result of a write that had better not leave yet. */
const unsent = ({ headers: _headers, data, ...request }: Write, reason: Error): HttpResult => ({
  ok: false,
  problem: "NETWORK_ERROR",
  headers: {},
  config: { ...request, data: JSON.stringify(data) },
  duration: 0,
  originalError: reason,
})

const queued = (type: string, { data, url, method, params }: Write): QueuedRequest => ({
  sync_id: data.sync_id,
  type,
  url,
  method,
  payload: JSON.stringify(data),
  params: JSON.stringify(params ?? {}),
  responseData: "{}",
  time: Math.trunc(Number(data.time)) || Date.now(),
})
