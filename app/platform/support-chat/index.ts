import { env } from "../../env"
import { withinTime } from "../../utils/time-limit"
import { development } from "../development"
import { guardedFetch } from "../guarded-fetch"
import { links } from "../links"

type ChatUser = {
  company?: { id: string; name: string }
  attributes: Readonly<Record<string, string>>
}

const betweenLooksMs = 60_000
/** Opening the chat and signing out wait for the provider, and a phone's `fetch` would wait for ever. */
const limitMs = 5_000
let userId = ""
/** Proves the account's identity: ordinary records contain the ids of colleagues, too. */
let token = ""
let readToken = async () => ""
let unread = 0
const listeners = new Set<(count: number) => void>()

const tellUnread = (count: number) => {
  if (count === unread) return
  unread = count
  for (const listener of listeners) listener(count)
}
development.event<number>("support chat: unread", { None: 0, Three: 3 }, tellUnread)

/** The provider's address, if there is one. Only in development may the token be sent without encryption. */
const provider = () => {
  const { mode, SUPPORT_CHAT_URL: url } = env
  return mode === "DEV" || /^https:/i.test(url) ? url : ""
}

/** The current access token. After a sign-out, the last one still serves to report that to the provider. */
const currentToken = async () => {
  const read = withinTime(limitMs, "The token doesn't come", readToken)
  token = (await read.catch(() => "")) || token
  return token
}

/** Sends a request to the chat's provider. Without an address for it, nothing leaves the phone. */
const tell = async (step: string, body: object = {}) => {
  development.note(`support chat: ${step}`, body)
  if (!provider()) return
  const request = {
    method: "POST",
    headers: { "content-type": "application/json", authorization: await currentToken() },
    body: JSON.stringify(body),
  }
  const answer = await withinTime(limitMs, "The support chat doesn't answer", (signal) =>
    guardedFetch(`${provider()}/${step}`, { ...request, signal }),
  )
  if (!answer.ok) throw new Error(`The support chat refused "${step}": ${answer.status}`)
}

const lookForUnread = async () => {
  if (!provider() || !userId) return
  const headers = { authorization: await currentToken() }
  const answer = await guardedFetch(`${provider()}/unread?userId=${encodeURIComponent(userId)}`, { headers })
  const { count }: { count?: unknown } = await answer.json()
  if (typeof count === "number") tellUnread(count)
}

/** The chat with the support team. `docs/support-chat.md` says what a provider has to answer. */
export const supportChat = {
  isOn: () => provider() !== "",
  async signIn(id: string, readAccessToken: () => Promise<string>) {
    userId = id
    token = ""
    readToken = readAccessToken
    await tell("sign-in", { userId })
  },
  /** What the support team sees beside the chat. Fields that aren't given stay as they are. */
  update: (user: ChatUser) => tell("update", { userId, ...user }),
  async signOut() {
    const leaving = userId
    // Before the request, which fails without a network: the account is signed out here in any case, and the
    // next sign-in doesn't have to wait.
    userId = ""
    tellUnread(0)
    if (leaving) await tell("sign-out", { userId: leaving })
  },
  /** Opens the chat. False when there is no provider, or nothing opened. */
  async present() {
    development.note("support chat: present", { userId })
    if (!provider()) return false
    return links.open(`${provider()}/?${new URLSearchParams({ userId, token: await currentToken() })}`)
  },
  /** Reports the number of unread messages, now and after each change. Answers a function that stops it. */
  onUnreadCount(listener: (count: number) => void) {
    listeners.add(listener)
    listener(unread)
    const look = () => void lookForUnread().catch(() => {}) // Without a network, the last number stays.
    look()
    const timer = setInterval(look, betweenLooksMs)
    return () => {
      listeners.delete(listener)
      clearInterval(timer)
    }
  },
}
