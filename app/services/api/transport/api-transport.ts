import { DEFAULT_API_CONFIG } from "../config"
import { HttpClient } from "./http-client"

const client = (timeout: number) =>
  new HttpClient({ baseURL: DEFAULT_API_CONFIG.url, timeout, headers: DEFAULT_API_CONFIG.commonHeaders })

/** The one way of every request to the back office. */
class Transport {
  readonly api = client(DEFAULT_API_CONFIG.timeout)
  /** Fails soon, so that a write made without network is in the queue at once. */
  readonly offlineApi = client(2000)
  private isConnected: boolean | undefined

  /** Ask for each request anew: the network comes and goes. Until it is known, it counts as there. */
  get() {
    return this.isConnected === false ? this.offlineApi : this.api
  }

  setIsConnected(isConnected: boolean) {
    this.isConnected = isConnected
  }
}

export const ApiTransport = new Transport()
