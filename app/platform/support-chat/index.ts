import { env } from "../../env"
import { development } from "../development"

type ChatUser = {
  company: { id: string; name: string }
  attributes: Readonly<Record<string, string>>
}

/** Tells the provider of the support chat. Without an address for it, nothing leaves the phone. */
const tell = async (step: string, body: object = {}) => {
  development.note(`support chat: ${step}`, body)
  if (!env.SUPPORT_CHAT_URL) return
  const answer = await fetch(`${env.SUPPORT_CHAT_URL}/${step}`, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(body),
  })
  if (!answer.ok) throw new Error(`The support chat refused "${step}": ${answer.status}`)
}

let userId = ""

export const supportChat = {
  async signIn(id: string) {
    userId = id
    await tell("sign-in", { userId })
  },
  /** What the supporter sees beside the conversation. */
  update: (user: ChatUser) => tell("update", { userId, ...user }),
  async signOut() {
    await tell("sign-out", { userId })
    userId = ""
  },
}
