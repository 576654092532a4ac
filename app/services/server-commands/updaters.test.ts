/*
 * Runs the updaters of clients, the representative and the settings against a test office, then
 * checks what the phone's database holds. One office serves the whole run, and a test signs in
 * under a name whose world has the tables it changes. A test puts records into those tables, runs
 * an updater and reads the stored result. Several run the updater more than once, because the
 * outcome depends on what the earlier run left: the marks, the records under fixed ids or the
 * logo.
 */
import { database } from "../../database/records"
import { UserHelper } from "../../helpers/user-helper"
import { files } from "../../platform/files"
import { signedInPhone, startTestOffice } from "../api/testing"
import { updateClientsList, updateRepresentativeData, updateSettingsData } from "./updaters"

// Retries follow at once in this test.
jest.mock("../../utils/device", () => ({
  ...jest.requireActual("../../utils/device"),
  sleep: async () => {},
}))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

/**
 * Read anew at each call, since the updaters change the record between the checks.
 */
const user = () => database().get("User", "LOCALE_USER")!

describe("clients", () => {
  test("a first pull brings the representative's own, a later one what changed, also whom he has to give away", async () => {
    const { userId } = await signedInPhone("clients")
    const { clients } = office.world("clients").tables
    await updateClientsList()
    const [first, second, third] = clients.slice()
    // Every twentieth client belongs to another representative.
    expect(database().list("Client").length).toBe(clients.size - 1)
    expect(database().get("Client", first!._id)).toMatchObject({ name: first!.name, disabled: false })

    // With nobody in `assigned_to`, the client no longer matches the signed-in representative, so
    // it must stay stored but become disabled.
    clients.put({ _id: first!._id, name: "Corner Shop", assigned_to: [] })
    clients.put({ _id: second!._id, lat: null, lng: null })
    // Changed only on the phone. If the second pull fetched unchanged clients too, it would
    // overwrite this name.
    database().save("Client", { client_id: third!._id, name: "Only here" })
    await updateClientsList()
    expect(database().get("Client", first!._id)).toMatchObject({ name: "Corner Shop", disabled: true })
    expect(database().get("Client", second!._id)).toMatchObject({
      latitude: 0,
      longitude: 0,
      disabled: false,
    })
    expect(database().get("Client", third!._id)?.name).toBe("Only here")
    expect(user().user_id).toBe(userId)
  })

  test("what is malformed of one costs no more than itself, and nobody is asked for again", async () => {
    const { userId } = await signedInPhone("malformed")
    const world = office.world("malformed")
    world.reset({ clients: 250 })
    await updateClientsList()
    // Of the 150 clients taken, two get malformed fields and the other 148 a new name, so one bad
    // record can be seen not to stop the rest.
    const [bad, code, ...others] = world.tables.clients.slice(0, 150)
    world.tables.clients.put({ ...bad, name: "Broken", tags: ["no tag"] })
    world.tables.clients.put({ ...code, client_code: 4711, zip: 11181, lines: null })
    for (const client of others) world.tables.clients.put({ ...client, name: "Changed" })
    // Any mark other than "0" makes the next pull ask for changes only. A low one also lets the
    // last check see that the mark moved on in spite of the malformed records.
    await new UserHelper().addOrUpdateUserData({ clients_last_updated: "5" })

    await updateClientsList()
    expect(database().get("Client", bad!._id)).toMatchObject({ name: "Broken", tags: [] })
    expect(database().get("Client", code!._id)).toMatchObject({
      client_code: "4711",
      zip: "11181",
      lines: [],
    })
    // Changed clients of other representatives aren't stored.
    const own = others.filter(({ assigned_to }) => JSON.stringify(assigned_to).includes(userId))
    expect(own.length).toBeLessThan(others.length)
    expect(database().list("Client", 'name == "Changed"').length).toBe(own.length)
    expect(Number(user().clients_last_updated)).toBeGreaterThan(5)
  })

  test("a pull that breaks off keeps what came, and asks for all of it the next time", async () => {
    await signedInPhone("broken")
    const world = office.world("broken")
    world.reset({ clients: 150 })
    // The calls begin to fail only once the first clients are stored, so the pull breaks off
    // between two pages and not at its start.
    const stop = database().onChange("Client", () =>
      world.fail({ call: "GET /sales/client", times: 5, status: 500 }),
    )
    // `pullClients` returns false here, which the updater turns into the error "Some clients are
    // missing".
    await expect(updateClientsList()).rejects.toThrow("missing")
    expect(database().list("Client").length).toBe(100)
    // The mark was never written, so the next pull starts from "0" and doesn't skip the 50 clients
    // that are left.
    expect(user().clients_last_updated).toBeNull()

    // Must come before the second pull, whose own storing would otherwise make the calls fail
    // again.
    stop()
    await updateClientsList()
    // Of 150 clients, every twentieth belongs to someone else: 150 - 7 = 143.
    expect(database().list("Client").length).toBe(143)
  })
})

describe("the representative", () => {
  test.each([
    { title: "without lists", lacking: undefined },
    { title: "with empty ones", lacking: null },
  ])("$title and with a number as text is taken over", async ({ lacking }) => {
    const { userId } = await signedInPhone("lacking")
    const { reps } = office.world("lacking").tables
    reps.put({
      _id: userId,
      identifier: "17",
      name: 4711,
      ...Object.fromEntries(
        ["msl_sales", "job_category", "lines", "teams", "settings"].map((key) => [key, lacking]),
      ),
    })
    await updateRepresentativeData()
    expect(user()).toMatchObject({ identifier: 17, name: "4711", msl_sales: [], lines: [], teams: [] })
  })

  test.each([
    { title: "another van is fetched anew", before: { msl_sales: ["list"] }, marks: ["0", "0", "5"] },
    { title: "another list is fetched anew", before: { assigned_warehouse: "van" }, marks: ["5", "5", "0"] },
    {
      title: "the same van and list stay",
      before: { msl_sales: ["list"], assigned_warehouse: "van" },
      marks: ["5", "5", "5"],
    },
  ])("$title", async ({ before, marks }) => {
    const { userId } = await signedInPhone("rep")
    const { reps } = office.world("rep").tables
    reps.put({ _id: userId, msl_sales: ["list"], assigned_warehouse: "van" })
    // The marks start at "5", so a reset to "0" shows. `before` is what the phone knew earlier:
    // with only the list stored, the van differs from the answer, and the marks of warehouses and
    // inventories are reset while that of the list stays "5".
    await new UserHelper().addOrUpdateUserData({
      warehouses_last_updated: "5",
      inventories_last_updated: "5",
      mslProducts_last_updated: "5",
      ...before,
    })

    await updateRepresentativeData()
    const { warehouses_last_updated, inventories_last_updated, mslProducts_last_updated, ...rest } = user()
    expect([warehouses_last_updated, inventories_last_updated, mslProducts_last_updated]).toEqual(marks)
    expect(rest).toMatchObject({ user_id: userId, assigned_warehouse: "van", msl_sales: ["list"] })
  })

  test("his rights and settings keep the ids under which they are looked for", async () => {
    const { userId } = await signedInPhone("ids")
    const { reps } = office.world("ids").tables
    await updateRepresentativeData()
    const { permissions, settings } = reps.find(userId) as Record<string, object>

    // The other id "p" must not lead to a second permissions record, and missing settings must
    // leave the stored ones in place.
    reps.put({
      _id: userId,
      permissions: { ...permissions, _id: "p", rep_can_make_call: false },
      settings: null,
    })
    await updateRepresentativeData()
    expect(user()).toMatchObject({
      user_permissions: { _id: "USER_PERMISSIONS_ID", rep_can_make_call: false },
      settings: { ...settings, _id: "USER_SETTINGS_ID" },
    })
    expect([database().list("Permissions").length, database().list("UserSettings").length]).toEqual([1, 1])
  })
})

test("settings arrive with the logo itself, once a day; one that can't be had leaves the earlier one", async () => {
  await signedInPhone("settings")
  const { settings } = office.world("settings").tables
  const stored = () => database().get("Settings", "SETTING_APP")

  const [document] = settings.filter(({ sales }) => Boolean(sales))
  const sales = document!.sales as object
  // Nothing can be downloaded from here. As no picture is stored yet, the address itself is kept
  // as the logo.
  const logo = `${office.url}/nowhere.jpg`
  const lost = { _id: document!._id, sales: { ...sales, logo, invoice_footer: null } }
  settings.put(lost)
  await updateSettingsData()
  expect(stored()?.salesSettings).toMatchObject({ logo, invoice_footer: "" })

  settings.put({ _id: document!._id, sales })
  await updateSettingsData()
  expect(stored()).toMatchObject({
    live_location: { _id: "liveLocation" },
    geofencing: { _id: "geofencing" },
  })
  const picture = stored()?.salesSettings?.logo
  // Base64 text has no colon, which is how `storedLogo` tells a picture from an address.
  expect(picture).toMatch(/^[\w+/]+=*$/)

  const download = jest.spyOn(files, "download")
  // The day and the address are the same as in the run before, so the stored picture is used
  // again.
  await updateSettingsData()
  expect(download).not.toHaveBeenCalled()
  expect(stored()?.salesSettings?.logo).toBe(picture)

  // The address differs from the remembered one, so a download is tried and fails. This time there
  // is a picture to fall back on, while the other sales settings are still updated.
  settings.put(lost)
  await updateSettingsData()
  expect(stored()?.salesSettings).toMatchObject({ logo: picture, invoice_footer: "" })
})
