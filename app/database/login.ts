import { Platform } from "react-native"
import { env } from "../env"
import { guardedFetch } from "../platform/guarded-fetch"
import { headerValue } from "../platform/header-value"
import { isRefusal, readAnswer } from "../platform/own-answer"

/** What a sign-in at the back office gives. */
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

/** The back office answered, and the answer was no. */
export class SignInRefusedError extends Error {}
/** The back office is too busy to say, or somebody on the way to it has answered. Every other failure means that nobody was reached. */
export class BusyError extends Error {}

/** A phone waits for ever on a network that swallows everything. */
const limitMs = 30_000

/** Signs in by itself, past the requests of the application: those need the tokens that this one brings. */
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
  // Whatever else fails is the way to the back office or the moment, as with too many requests, and not the account.
  const isRefused = response.status === 401 ? isOwn : isRefusal(response.status, data)
  return isRefused ? new SignInRefusedError(text) : new BusyError(text)
}
