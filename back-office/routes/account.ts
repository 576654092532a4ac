import { list, one, rowOf, update, whole } from "../answers"
import { type Call, Reply, type Route, refuse } from "../call"
import { number, text } from "../json"
import { modules } from "../seed/company"
import { isGood, issue, readTicket } from "../tokens"

/** The password of every account in every company. All records here are invented. */
export const PASSWORD = "orvanta"

export const accountRoutes: Route[] = [
  ["GET /generate_204", () => new Reply(204), { open: true }],

  ["GET /sales/authenticate", authenticate, { open: true }],
  ["GET /sales/rep", list("reps")],
  ["GET /sales/rep/:id", one("reps")],
  ["PUT /sales/rep/:id", update("reps")],
  ["GET /sales/admins/:id", one("admins")],
  ["PUT /sales/admin-safe-crud/:id", update("admins")],

  ["GET /sso/settings", ({ world }) => whole(world.tables.settings.slice())],
  ["POST /sso/release-control", releaseStatus, { open: true }],
  ["GET /sso/get-servertime", () => ({ time: Date.now() }), { open: true }],

  ["GET /main/api/health-check", () => ({ ok: true }), { open: true }],
  ["GET /main/users", ({ world }) => world.tables.reps.slice().map(asUser)],
  ["GET /main/users/:id", (call) => asUser(rowOf(call, "reps"))],
]

const asUser = ({ _id, name }: { _id: string; name?: unknown }) => ({ id: _id, name })

/** Signs in a representative or an admin, or renews a token. */
function authenticate({ world, headers }: Call) {
  if (!world.namespace) throw refuse("Enter your company")
  if (headers.refresh_token) return renew(world, text(headers.refresh_token))

  const email = headers["user-email"]
  const table = email ? world.tables.admins : world.tables.reps
  const name = text(email ?? headers["user-username"]).toLowerCase()
  const [person] = table.filter((row) => text(row.email ?? row.username) === name)
  const password = text(headers["user-password"])
  if (!person || password !== PASSWORD) {
    const isArabic = headers.lang === "ar"
    throw refuse(isArabic ? "اسم المستخدم أو كلمة المرور غير صحيحة" : "Wrong user name or password")
  }
  if (person.disabled) throw refuse("This account was disabled")

  const tokens = issue(world, email ? "admin" : "user", person._id)
  if (!email) return { ...tokens, rep: person._id, modules }
  const { realm_token, ...adminTokens } = tokens
  const { owner, permissions, profile_photo } = person
  return {
    ...adminTokens,
    admin: person._id,
    name: person.name,
    owner,
    permissions,
    photo: profile_photo,
    modules,
  }
}

function renew(world: Call["world"], token: string) {
  const ticket = readTicket(token)
  const isKnown = ticket?.namespace === world.namespace && isGood(world, ticket, "refresh")
  const person = ticket && world.tables[ticket.role === "admin" ? "admins" : "reps"].find(ticket.account)
  if (!isKnown || !person || person.disabled || world.tokens.refuseRenewals) {
    throw refuse("Please sign in again", 401)
  }
  const { access_token, exp } = issue(world, ticket.role, ticket.account)
  return { access_token, exp }
}

/** The answer for every version of the application. Change the row in `releases` to try an expired one. */
function releaseStatus({ world }: Call) {
  const [release] = world.tables.releases.slice()
  return {
    expired: release?.expired === true,
    is_severe: release?.is_severe === true,
    expires_on: number(release?.expires_on),
  }
}
