import { Platform } from "react-native"
import { env } from "../env"
import { guardedFetch } from "../platform/guarded-fetch"
import { headerValue } from "../platform/header-value"
import { isRefusal, readAnswer } from "../platform/own-answer"

/** The back office's answer to a sign-in. */
export class Login {
  accessToken = ""
  refreshToken = ""
  userId = ""
  namespace = ""
  modules: string[] = []
  realm_token?: string
  exp = 0

  constructor(values: Partial<Login> = {}) {
    this.setAttributes(values)
  }

  setAttributes(values: Partial<Login>) {
    Object.assign(this, values)
  }
}

type Answer = {
  access_token?: string
  refresh_token?: string
  rep?: string
  modules?: string[]
  realm_token?: string
  message?: string
}

/** The back office refused the account. */
export class SignInRefusedError extends Error {}
/**
 * The back office was too busy to check the account, or a proxy answered in its place. Any other failure
 * means that no server was reached.
 */
export class BusyError extends Error {}

/** Without a limit, a phone would wait forever on a network that drops every packet. */
const limitMs = 30_000

/** Doesn't use the application's API client, whose requests need the tokens that this sign-in brings. */
export const login = async (namespace: string, userName: string, password: string) => {
  const abort = new AbortController()
  const limit = setTimeout(() => abort.abort(), limitMs)
  try {
    const response = await guardedFetch(`${env.VURODEZI_URL}/authenticate`, {
      headers: {
        "x-name-space": headerValue(namespace),
        "user-username": headerValue(userName),
        "user-password": headerValue(password),
        "user-platform": Platform.OS,
      },
      signal: abort.signal,
    })
    if (!response.ok) throw await failureOf(response)
    const answer: Answer = await response.json()
    return {
      kind: "ok" as const,
      login: new Login({
        namespace,
        accessToken: answer.access_token,
        refreshToken: answer.refresh_token,
        userId: answer.rep,
        modules: answer.modules,
        realm_token: answer.realm_token ?? "",
      }),
    }
  } finally {
    clearTimeout(limit)
  }
}

const failureOf = async (response: Response) => {
  const { isOwn, data } = readAnswer(await response.text())
  const { message }: Answer = Object(data)
  const text = message ?? `The sign-in failed with status ${response.status}`
  // Any other failure comes from the network or a busy back office, not from the account.
  const isRefused = response.status === 401 ? isOwn : isRefusal(response.status, data)
  return isRefused ? new SignInRefusedError(text) : new BusyError(text)
}
