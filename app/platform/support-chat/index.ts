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
/** Who asks for help or signs out waits for each word to the provider, and a phone would wait for ever. */
const limitMs = 5_000
let userId = ""
/** Proves who is asking: the ids of colleagues stand in ordinary records. */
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

/** Where the provider is, if there is one. The token travels in the clear at most during development. */
const provider = () => {
  const { mode, SUPPORT_CHAT_URL: url } = env
  return mode === "DEV" || /^https:/i.test(url) ? url : ""
}

/** The token as it is now. After a sign-out the last one still serves to tell the chat of it. */
const currentToken = async () => {
  const read = withinTime(limitMs, "The token doesn't come", readToken)
  token = (await read.catch(() => "")) || token
  return token
}

/** Tells the provider of the support chat. Without an address for it, nothing leaves the phone. */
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

/** The conversation with the supporters. `docs/support-chat.md` says what a provider has to answer. */
export const supportChat = {
  /** Without a provider there is nobody to write to. */
  isOn: () => provider() !== "",
  async signIn(id: string, readAccessToken: () => Promise<string>) {
    userId = id
    token = ""
    readToken = readAccessToken
    await tell("sign-in", { userId })
  },
  /** What the supporter sees beside the conversation. What isn't named stays as it is. */
  update: (user: ChatUser) => tell("update", { userId, ...user }),
  async signOut() {
    const leaving = userId
    // Without network too: nobody goes on under this name, and whoever signs in next isn't held up.
    userId = ""
    tellUnread(0)
    if (leaving) await tell("sign-out", { userId: leaving })
  },
  /** Opens the conversation. False when there is none to open. */
  async present() {
    development.note("support chat: present", { userId })
    if (!provider()) return false
    return links.open(`${provider()}/?${new URLSearchParams({ userId, token: await currentToken() })}`)
  },
  /** Tells how many messages are unread, now and after each change. Answers the way to stop. */
  onUnreadCount(listener: (count: number) => void) {
    listeners.add(listener)
    listener(unread)
    const look = () => void lookForUnread().catch(() => {}) // Without network, the last number stands.
    look()
    const timer = setInterval(look, betweenLooksMs)
    return () => {
      listeners.delete(listener)
      clearInterval(timer)
    }
  },
}
