import { startBackOffice } from "../../back-office/server"
import { until } from "../utils/testing"
import { DB } from "."
import { keptPassword } from "./kept-password"
import { login } from "./login"
import { syncedDatabase } from "./records"
import { openTestDatabase } from "./testing"

const commands = "crm.notificationsCenter"
let office: Awaited<ReturnType<typeof startBackOffice>>

/** A phone after a restart, whose representative signed in some time ago. */
const phone = async (namespace: string, password = "orvanta") => {
  const db = await openTestDatabase()
  Object.assign(DB, { app: undefined, user: undefined, realmSync: undefined, treys: 4 })
  DB.initApp()
  const { login: account } = await login(namespace, "rep", "orvanta")
  await keptPassword.write(password)
  db.save("User", { _id: "LOCALE_USER", user_id: account.userId, namespace, user_name: "rep", exp: 5 })
  const renewals = () => office.world(namespace).calls("GET /sales/authenticate").length - 1
  return { db, renewals, userId: account.userId, token: account.realm_token }
}

beforeEach(async () => {
  office = await startBackOffice({ clients: 1 })
  globalThis.orvantaSettings = { backOffice: office.url }
})
afterEach(async () => {
  DB.realmSync?.close()
  DB.user?.close()
  await office.close()
})

test("a missing token is renewed, and the new one opens the representative's own commands", async () => {
  const { db, renewals, userId } = await phone("first")
  office.world("first").command("update-taxes")

  await DB.setupRealmSyncCredentials("")
  await DB.setupRealmSync(userId)

  expect([renewals(), DB.treys]).toEqual([1, 3])
  expect(syncedDatabase().list(commands)).toMatchObject([{ command: "update-taxes", executed: false }])
  const { realm_token, access_token, refresh_token, exp } = db.get("User", "LOCALE_USER")!
  expect([realm_token, access_token, refresh_token]).not.toContain(null)
  expect(exp).toBe(5)
})

test("an account that is refused is asked for once, and leaves the device sync closed", async () => {
  const { renewals, userId } = await phone("refused", "changed since")

  await DB.setupRealmSyncCredentials("worthless")
  expect([renewals(), DB.treys]).toEqual([1, 0])
  await DB.setupRealmSyncCredentials("worthless")
  expect(renewals()).toBe(1)

  expect(await DB.setupRealmSync(userId)).toBe(true)
  expect([DB.user, DB.realmSync]).toEqual([undefined, undefined])
})

test.each([
  { title: "a token that is still good", expire: false, treys: 4 },
  { title: "a token that expired meanwhile", expire: true, treys: 3 },
])("without network nothing is renewed; with it, $title opens the device sync", async ({ expire, treys }) => {
  const { token, userId } = await phone("late")
  const port = Number(new URL(office.url).port)
  await office.close()

  await DB.setupRealmSyncCredentials(token)
  await DB.setupRealmSync(userId)
  expect(DB.treys).toBe(4)
  expect(syncedDatabase().list(commands)).toEqual([])

  office = await startBackOffice({ clients: 1, port })
  if (expire) office.world("late").changeTokens({ expire })
  office.world("late").command("update-rep")
  await until(() => syncedDatabase().list(commands).length > 0)
  expect(DB.treys).toBe(treys)
})

test("a back office that is too busy for a sign-in is asked again later, and hasn't refused the account", async () => {
  const { renewals, userId } = await phone("busy")
  const world = office.world("busy")
  world.fail({ call: "GET /sales/authenticate", status: 429, message: "Too many requests", times: 2 })
  world.command("update-rep")

  await DB.setupRealmSyncCredentials("worthless")
  await DB.setupRealmSync(userId)
  expect(renewals()).toBe(1)
  DB.renewalPauseMs = 0
  await until(() => syncedDatabase().list(commands).length > 0)
  expect(DB.treys).toBe(3)
})

test("a lost connection comes back with a renewed token for nothing, and tells what was marked meanwhile", async () => {
  const { token, userId } = await phone("marked")
  const port = Number(new URL(office.url).port)
  const [command] = office.world("marked").command("update-rep")
  await DB.setupRealmSyncCredentials(token)
  await DB.setupRealmSync(userId)

  await office.close()
  syncedDatabase().set(commands, command!._id, "executed", true)
  expect(syncedDatabase().get(commands, command!._id)).toMatchObject({ executed: true })

  office = await startBackOffice({ clients: 1, port })
  const world = office.world("marked")
  world.changeTokens({ expire: true })
  // The restarted stand-in gets the same record again.
  world.command("update-rep")
  await until(() => world.tables.commands.find(command!._id)?.executed === true)
  expect(DB.treys).toBe(4)
})

test("nobody opens the part of somebody else, nor one without an id", async () => {
  const { token } = await phone("strange")
  await DB.setupRealmSyncCredentials(token)

  await expect(DB.setupRealmSync("rep")).rejects.toThrow("rep")
  expect(await DB.setupRealmSync("0123456789abcdef01234567")).toBe(true)
  expect(DB.realmSync).toBeUndefined()
})

test("the end of a signed-in process closes both databases; before that there is nothing to end", async () => {
  const { db, token, userId } = await phone("end")
  expect(await DB.removeAllListener()).toBe(true)
  expect(db.isClosed).toBe(false)

  await DB.setupRealmSyncCredentials(token)
  await DB.setupRealmSync(userId)
  expect(await DB.removeAllListener()).toBe(true)
  expect([db.isClosed, DB.realmSync?.isClosed, DB.user]).toEqual([true, true, undefined])
})
