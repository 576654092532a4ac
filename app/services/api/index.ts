import { accountCalls } from "./calls/account"
import { type ApiConfig, DEFAULT_API_CONFIG, getDefaultApiConfig } from "./config"
import { withCalls } from "./runner"
import { ApiTransport } from "./transport/api-transport"

class Connection {
  constructor(public config: ApiConfig = DEFAULT_API_CONFIG) {}

  async setup() {
    this.config = await getDefaultApiConfig()
  }

  /** Chosen for each request by what is known of the network at that moment. */
  get transportClient() {
    return ApiTransport.get()
  }
}

/** Every call to the back office, as a method of its own. The tables in `calls/` hold them by feature. */
export const Api = withCalls(Connection, {
  ...accountCalls,
})
export type Api = InstanceType<typeof Api>
