import { createHmac, timingSafeEqual } from "node:crypto"
import type { World } from "./world"

export type Role = "user" | "admin"
export type Ticket = {
  kind: "access" | "refresh" | "sync"
  namespace: string
  role: Role
  /** The id of the representative or admin. */
  account: string
  issuedAt: number
  exp: number
}

// A fixed key, so that a phone stays signed in when the stand-in restarts. It protects only invented records.
const sign = (payload: string) =>
  createHmac("sha256", "stand-in back office").update(payload).digest("base64url")

/** What a sign-in or a renewal answers. */
export const issue = ({ namespace, tokens }: World, role: Role, account: string) => {
  // Later than the last "expire all", also within the same millisecond.
  const issuedAt = Math.max(Date.now(), tokens.expiredAt + 1, tokens.revokedAt + 1)
  const exp = issuedAt + tokens.lifetimeMs
  const token = (kind: Ticket["kind"]) => {
    const ticket: Ticket = { kind, namespace, role, account, issuedAt, exp }
    const payload = Buffer.from(JSON.stringify(ticket)).toString("base64url")
    return `${payload}.${sign(payload)}`
  }
  return { access_token: token("access"), refresh_token: token("refresh"), realm_token: token("sync"), exp }
}

/** What a token says; undefined for one that wasn't issued here. */
export const readTicket = (token = ""): Ticket | undefined => {
  const [payload = "", signature = ""] = token.split(".")
  const [given, right] = [Buffer.from(signature), Buffer.from(sign(payload))]
  if (given.length !== right.length || !timingSafeEqual(given, right)) return undefined
  return JSON.parse(Buffer.from(payload, "base64url").toString())
}

export const isGood = ({ tokens }: World, ticket: Ticket, kind: Ticket["kind"]) => {
  const isRenewable = ticket.issuedAt > tokens.revokedAt
  const isFresh = ticket.issuedAt > tokens.expiredAt && ticket.exp > Date.now()
  return ticket.kind === kind && isRenewable && (kind === "refresh" || isFresh)
}
