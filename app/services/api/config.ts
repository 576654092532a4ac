import { env } from "../../env"

export type ApiConfig = {
  /** The main base; paths without a base go there. */
  readonly url: string
  /** The sales base, where nearly every call goes. */
  readonly vurodEziUrl: string
  /** The sign-on base: company settings, release control, the server's clock. */
  readonly ssoUrl: string
  /** How long a request may take while the network is up, when its call doesn't say. */
  readonly timeout: number
  readonly commonHeaders: Readonly<Record<string, string>>
}

export const DEFAULT_API_CONFIG: ApiConfig = {
  // Read when used: a development build learns its back office while it starts.
  get url() {
    return env.API_URL
  },
  get vurodEziUrl() {
    return env.VURODEZI_URL
  },
  get ssoUrl() {
    return env.SSO_URL
  },
  timeout: 30_000,
  commonHeaders: { Accept: "application/json" },
}

export const getDefaultApiConfig = async () => DEFAULT_API_CONFIG
