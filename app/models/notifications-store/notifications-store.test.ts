/*
 * Runs the commands by which the back office reports changes, from the office's table through the
 * device sync to the stores' reloads. A phone is started with what is in its database, does the
 * commands that waited, and then listens for more. The tests judge by three things: which commands
 * the office still counts as not executed, which requests it received, and which store actions
 * ran. Some tests call the handler directly, where the channel doesn't matter.
 */
import { addMiddleware, getType, type IAnyStateTreeNode } from "mobx-state-tree"
import Toast from "react-native-toast-message"
import { DB } from "../../database"
import { changesShown } from "../../database/followed"
import { database } from "../../database/records"
import { NotificationsCenterHelper } from "../../helpers/notifications-center-helper"
import { UserHelper } from "../../helpers/user-helper"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { until } from "../../utils/testing"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
// The channel hangs on the shared DB object, so one left open would go on working during the next
// test.
afterEach(() => DB.realmSync?.close())
afterAll(() => office.close())

/** A signed-in phone on which the application is closed, with a log of all store actions. */
const phone = async (namespace: string) => {
  const { api, userId } = await signedInPhone(namespace)
  const world = office.world(namespace)
  const actions: string[] = []

  const start = async () => {
    DB.realmSync?.close()
    // A restart happens within the same process, so what DB remembers of the last start has to be
    // cleared by hand.
    Object.assign(DB, { app: undefined, user: undefined, realmSync: undefined, treys: 4 })
    DB.initApp()
    await DB.setupRealmSyncCredentials(database().get("User", "LOCALE_USER")?.realm_token)
    await DB.setupRealmSync(userId)

    const stores = createRootStore(new Environment(api))
    addMiddleware(stores as IAnyStateTreeNode, (call, next) => {
      // The steps of a flow pass through the middleware under other types. Logging this type alone
      // counts each call once, as in "SettingsStore.getAndUpdateSettings".
      if (call.type === "action") actions.push(`${getType(call.context).name}.${call.name}`)
      next(call)
    })
    return stores
  }
  const open = async () => {
    const { notificationsStore } = await start()
    // What waited is finished before listening begins, in the order of a real start that the tests
    // rely on.
    await NotificationsCenterHelper.executeAllNotifications(notificationsStore.backgroundTasksHandler)
    notificationsStore.listenToNotifications()
  }

  const post = (...commands: string[]) => commands.forEach((command) => world.command(command, userId))
  // The comparison below joins the commands into one text, so their order counts too. Without
  // arguments it waits for the empty text, that is, for no command left.
  const waiting = () =>
    world.tables.commands.filter(({ executed }) => !executed).map(({ command }) => command)
  /** Waits until only these commands are left. */
  const untilLeft = (...left: string[]) => until(() => `${waiting()}` === `${left}`)
  /** How often the settings were fetched, and how often they were shown anew. */
  const updates = () => [
    world.calls("GET /sso/settings").length,
    actions.filter((name) => name === "SettingsStore.getAndUpdateSettings").length,
  ]
  return { world, start, open, post, untilLeft, updates, actions }
}

test("a burst of one command is fetched and shown once, also after the next start", async () => {
  const { open, post, untilLeft, updates } = await phone("burst")
  await open()
  post(...Array(5).fill("update-settings"))
  await untilLeft()
  expect(database().get("Settings", "SETTING_APP")).toBeDefined()
  expect(updates()).toEqual([1, 1])

  await open()
  // Both numbers count from the creation of the phone, so they would rise if the second start did
  // the command again.
  expect(updates()).toEqual([1, 1])
})

test("what came while the application was closed is done at the next start; what fails waits alone", async () => {
  const { world, open, post, untilLeft, updates } = await phone("closed")
  post("update-settings", "no-such-command", "update-settings", "update-clients")
  world.fail({ call: "GET /sso/settings", times: 0, status: 500 })
  await open()
  // The unknown command isn't marked as executed, but it doesn't hold up the change of clients
  // behind it either.
  await untilLeft("update-settings", "no-such-command", "update-settings")
  expect(database().list("Client").length).toBeGreaterThan(0)
  // The open application tries once more what failed at its start.
  await until(() => updates()[0] === 2)

  world.forgive()
  await open()
  await untilLeft("no-such-command")
  // The failed fetches never got as far as showing settings, and the two waiting commands share
  // one refresh.
  expect(updates()[1]).toBe(1)
})

test("a command that fails while the application is open keeps no other waiting", async () => {
  const { world, open, post, untilLeft } = await phone("failing")
  await open()
  world.fail({ call: "GET /sso/settings", times: 0, status: 500 })
  // The failing command comes first on purpose: the two after it must get through.
  post("update-settings", "update-clients", "update-rep")
  await untilLeft("update-settings")
})

test("what a busy back office couldn't tell at once comes though the channel stays open", async () => {
  const { world, open, post, untilLeft } = await phone("busy")
  // Taken before the spy replaces it; the mock would otherwise call itself without end.
  const { setTimeout } = globalThis
  const timers = jest.spyOn(globalThis, "setTimeout")
  // Waits of exactly a minute end at once, so the test needn't sit through them. Other timers keep
  // their time.
  timers.mockImplementation((work, wait) => setTimeout(work, wait === 60_000 ? 0 : wait))
  await open()
  world.fail({ call: "GET /sales/product", status: 503 })
  post("update-products")
  await untilLeft()
  timers.mockRestore()
  // The first request got the 503, so a second one proves that the phone asked again by itself.
  expect(world.calls("GET /sales/product").length).toBeGreaterThan(1)
})

test("a command whose records don't come goes on waiting", async () => {
  const { world, open, post, untilLeft } = await phone("products")
  world.fail({ call: "GET /sales/product", times: 0, status: 500 })
  // The reload of products answers false when they don't all come, which keeps its command
  // waiting, while the settings go through.
  post("update-products", "update-settings")
  await open()
  await untilLeft("update-products")
  world.forgive()
  await open()
  await untilLeft()
})

test("the command that brought another van waits until the van's stock has come, too", async () => {
  const { world, open, post, untilLeft } = await phone("van")
  const [rep] = world.tables.reps.slice(0, 1)
  world.fail({ call: "GET /sales/inventory", times: 0, status: 500 })
  post("update-rep", "update-settings")
  await open()
  await untilLeft("update-rep")
  // The new van is already stored although its stock failed. The next start must therefore go by
  // the missing stock, not by a change of van.
  expect(database().get("User", "LOCALE_USER")?.assigned_warehouse).toBe(rep?.assigned_warehouse)
  world.forgive()
  await open()
  await untilLeft()
  expect(database().list("SalesInventory").length).toBeGreaterThan(0)
})

test("a start without device sync says so, and nothing else", async () => {
  const { start } = await phone("refused")
  const { notificationsStore } = await start()
  // Closed after the start, so that listening finds no open channel and throws; the store turns
  // that into the message.
  DB.realmSync?.close()
  const show = jest.spyOn(Toast, "show")
  notificationsStore.listenToNotifications()
  expect(show).toHaveBeenCalledWith(
    expect.objectContaining({ type: "danger", text1: "The device sync is not open" }),
  )
})

// A mark of "0" makes the data count as lacking, and "5" as present. In the last case the marks
// are "0" as well, but without a van or a list nothing may be fetched.
test.each([
  { title: "nothing of the sales data", marks: {}, reloaded: [] },
  {
    title: "the van",
    marks: { warehouses_last_updated: "0", inventories_last_updated: "0" },
    reloaded: ["getAndUpdateAllMainWareHouses", "getAndUpdateAllVurodEziInventory"],
  },
  {
    title: "the list of products",
    marks: { mslProducts_last_updated: "0" },
    reloaded: ["getAndUpdateAllMslSalesProducts"],
  },
  {
    title: "no van and no list where he has none, whose baskets stay",
    marks: {
      assigned_warehouse: "",
      inventories_last_updated: "0",
      msl_sales: [],
      mslProducts_last_updated: "0",
    },
    reloaded: [],
  },
])("a changed representative reloads $title", async ({ marks, reloaded }) => {
  const { start, actions } = await phone("rep")
  const { notificationsStore, representativeStore, salesStore } = await start()
  await representativeStore.getCurrentData()
  await new UserHelper().addOrUpdateUserData({
    modules: ["Sales"],
    warehouses_last_updated: "5",
    inventories_last_updated: "5",
    mslProducts_last_updated: "5",
    ...marks,
  })
  await notificationsStore.backgroundTasksHandler("update-rep")
  // Picks the fetching actions of the sales store and drops the rest, such as
  // "SalesStore.setIsSyncing". The order counts: warehouses come before their stock.
  expect(actions.flatMap((name) => /^SalesStore\.(getAndUpdate.*)/.exec(name)?.[1] ?? [])).toEqual(reloaded)
  expect(salesStore.isSyncing).toBe(false)
})

test("a reload that fails is told, and doesn't leave the catalogue waiting", async () => {
  const { start } = await phone("reload")
  const { notificationsStore, salesStore } = await start()
  const show = jest.spyOn(Toast, "show")
  // With the database closed the reload throws. That isn't an unanswered request, so the handler
  // shows it, and still lowers its count of running commands to 0, which ends the syncing state.
  database().close()
  await notificationsStore.backgroundTasksHandler("update-rep")
  expect(show).toHaveBeenCalledWith(expect.objectContaining({ type: "danger" }))
  expect(salesStore.isSyncing).toBe(false)
})

test("changed clients show also when the selected one is no longer on the phone", async () => {
  const { start } = await phone("gone")
  const { mapStore, notificationsStore, searchStore } = await start()
  database().save("Client", { client_id: "gone" })
  await mapStore.updateSelectedClient("gone")
  await searchStore.searchClients("")
  database().deleteAll("Client")
  database().save("Client", { client_id: "new" })
  expect(await notificationsStore.backgroundTasksHandler("update-clients")).toBe(true)
  // The list of clients follows the records with a delay, so it is read after the changes have
  // been shown.
  await changesShown()
  expect(searchStore.clients).toMatchObject([{ client_id: "new" }])
})

test("a selected client is as the back office knows him also after a change of all clients at once", async () => {
  const { world, start } = await phone("bulk")
  const { mapStore, notificationsStore, setupStore } = await start()
  await setupStore.getAllClients(true)
  const { client_id: _id = "" } = database().list("Client")[0] ?? {}
  await mapStore.updateSelectedClient(_id)
  // The name changes at the office alone; the phone's selected client can get it through the
  // reload and in no other way.
  world.tables.clients.put({ _id, name: "Renamed" })
  expect(await notificationsStore.backgroundTasksHandler("bulk-update-clients")).toBe(true)
  expect(mapStore.selectedClient).toMatchObject({ name: "Renamed" })
})

test("a phone that lost its network executes what waited as soon as it is back", async () => {
  const { open, updates } = await phone("lost")
  await open()
  // The new office must listen on the same port, since the phone goes on calling the old address.
  // It is read before the office closes.
  const port = Number(new URL(office.url).port)
  await office.close()

  office = await startTestOffice({ port })
  // The former world belonged to the closed office, so the command has to be put into that of the
  // new one.
  const world = office.world("lost")
  world.command("update-settings", database().get("User", "LOCALE_USER")?.user_id ?? "")
  await until(() => database().get("Settings", "SETTING_APP"))
  expect(updates()[1]).toBe(1)
})
