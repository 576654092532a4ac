import { env } from "../env"
import { AdminHelper } from "../helpers/admin-helper"
import { UserHelper } from "../helpers/user-helper"
import { isRTL } from "../i18n"
import { renewOldToken } from "../services/api/transport/signed-requests"
import type { RootStore } from "./root-store/root-store"

export type HostedPage = "reports" | "dashboards" | "timeline" | "history"

/** The pages of the company's web host. Some exist in Arabic too, and one is of a single client. */
const pages: Record<HostedPage, { path: string; isTranslated?: boolean; isOfClient?: boolean }> = {
  reports: { path: "/reports", isTranslated: true },
  dashboards: { path: "/dashboards", isTranslated: true },
  timeline: { path: "/timeline" },
  history: { path: "/timeline", isOfClient: true },
}

export type PageTokens = { access: string; refresh?: string }

const asText = (token: unknown) => (typeof token === "string" ? token : "")

/**
 * The tokens by which the pages know the user. The pages can't renew a representative's token, so an old one is renewed
 * first. Don't put them into a store: its state is stored, and may be reported.
 */
export const readPageTokens = async (isAdmin: boolean): Promise<PageTokens> => {
  await renewOldToken()
  if (!isAdmin) return { access: asText(await new UserHelper().getAccessToken()) }
  const tokens = await new AdminHelper().getTokens()
  return { access: asText(tokens?.access_token), refresh: asText(tokens?.refresh_token) }
}

/** The address of a page for the signed-in user. Undefined without https, since the address contains the tokens. */
export const pageAddress = (stores: RootStore, name: HostedPage, { access, refresh }: PageTokens) => {
  const { path, isTranslated, isOfClient } = pages[name]
  const { authStore, mapStore, representativeStore } = stores
  const base = env.PAGES_URL.replace(/\/+$/, "")
  if (!/^https:/i.test(base) && !env.isStandIn(base)) return undefined

  const { id, permissions } = representativeStore.repData
  const environment = ["env", env.mode === "DEV" ? "dev" : "prod"]
  const query = authStore.isLoginAsAdmin
    ? [["isAdmin", "true"], ["token", access], ["refreshToken", refresh], environment]
    : [
        ["repId", id],
        ["token", access],
        environment,
        ...(isOfClient
          ? [
              ["repCanAccessSharedHistory", !!permissions?.repCanAccessSharedHistory],
              ["client", mapStore.selectedClient?.client_id ?? ""],
            ]
          : []),
      ]
  const language = isTranslated && isRTL() ? "/ar" : ""
  return `${base}${language}${path}?${query.map((pair) => pair.join("=")).join("&")}`
}
