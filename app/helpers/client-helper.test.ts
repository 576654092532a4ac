import type { Database, ValuesOf } from "../database/engine/types"
import { database } from "../database/records"
import { openTestDatabase } from "../database/testing"
import type { Client } from "../services/api/models/clients"
import { signedInPhone, startTestOffice } from "../services/api/testing"
import { ClientHelper } from "./client-helper"
import { PlansHelper } from "./plans-helper"

const clients = new ClientHelper()
const namesOf = (found: readonly { name: string | null }[]) => found.map(({ name }) => name)

describe("clients from the back office", () => {
  let office: Awaited<ReturnType<typeof startTestOffice>>
  beforeAll(async () => {
    office = await startTestOffice()
  })
  afterAll(() => office.close())

  test("a full pull sweeps who is no client any more, but not the one who is being visited", async () => {
    const { api, userId } = await signedInPhone("sweep")
    const pull = async () => {
      await clients.bulkUpdateClients({ toBeDeleted: true })
      await api.getClients(userId, "0", undefined, (page) => clients.addClients(page))
      expect(await clients.deleteToBeDeletedClients()).toBe(true)
    }
    await pull()
    const db = database()
    const [gone, visited, stays] = db.list("Client", "disabled == false").slice()
    db.save("Visit", { _id: "CURRENT_VISIT_ID", visit_client: visited })
    const before = await clients.getClientsCount()

    const { tables } = office.world("sweep")
    for (const client of [gone, visited]) tables.clients.remove(client?.client_id)
    await pull()
    expect(await clients.getRealmClientById(gone!.client_id)).toEqual({})
    expect(await clients.getRealmClientById(stays!.client_id)).toMatchObject({ toBeDeleted: false })
    expect(db.get("Visit", "CURRENT_VISIT_ID")?.visit_client).toMatchObject({ name: visited!.name })
    // The visited client is still stored, but can't be selected any more.
    expect(await clients.getClientsCount()).toBe(before - 2)
  })

  test("a client fetched alone keeps what that answer doesn't carry", async () => {
    const { api, userId } = await signedInPhone("alone")
    await api.getClients(userId, "0", undefined, (page) => clients.addClients(page))
    const before = await clients.selectClient(database().list("Client", "lines.@size > 0")[0]!.client_id)
    const id = before.client_id

    const answer = await api.getClientById(id)
    if (answer.kind !== "ok") throw new Error(answer.kind)
    await clients.addClients([answer.client])
    expect(await clients.selectClient(id)).toEqual(before)

    const partial = { name: "New name", email: null, zip: "", lat: Number.NaN } as unknown as Client
    await clients.updateClientObjectById(id, partial)
    expect(await clients.selectClient(id)).toEqual({ ...before, name: "New name", zip: "" })
    await expect(clients.updateClientObjectById("nobody", partial)).rejects.toThrow("not-on-phone")
    await expect(clients.selectClient("nobody")).rejects.toThrow("not-on-phone")
  })

  test("gaps in must-stock lists keep neither their client away nor the other lists", async () => {
    const { api, userId } = await signedInPhone("gaps")
    const { tables } = office.world("gaps")
    const [client] = tables.clients.slice()
    const [dairy] = tables.availabilityLists.slice()
    const nameless = { _id: "p1", name: null, barcode: "1" }
    tables.clients.put({
      _id: client!._id,
      availability_msl: [
        null,
        { _id: "l1", name: "Tea", category_id: null, product_ids: [null, nameless] },
        dairy,
      ],
    })
    const lists = () =>
      database()
        .get("Client", client!._id)
        ?.availability_msl.map(({ name, product_ids }) => [name, product_ids.length])
    const complete = [
      ["Tea", 1],
      [dairy?.name, 6],
    ]
    await api.getClients(userId, "0", undefined, (page) => clients.addClients(page))
    expect(lists()).toEqual(complete)

    await clients.updateClientById(client!._id, "availability_msl", [])
    const answer = await api.getClientById(client!._id)
    if (answer.kind === "ok") await clients.updateClientObjectById(client!._id, answer.client)
    expect(lists()).toEqual(complete)
  })
})

describe("search", () => {
  const tag = (_id: string, type: string) => ({ _id, tag: _id, type })
  const [T1, T2, A1, photo] = [tag("T1", "client"), tag("T2", "client"), tag("A1", "area"), tag("P", "photo")]
  const speciality = { _id: "S", name: "Dairy", local_name: "ألبان" }
  const client = (name: string, values: ValuesOf<"Client"> = {}) => ({ client_id: name, name, ...values })

  let db: Database
  beforeAll(async () => {
    db = await openTestDatabase()
    db.saveAll("Client", [
      client("Corner", { city: "AMMAN", tags: [T1], distance: 30, updated_at: "2024-02" }),
      client("Amman Star", { tags: [T2, A1], distance: 20, latitude: 31.9, longitude: 35.9 }),
      client('O\'Neil "50%"', {
        email: "a@amman.example",
        specialities: [speciality],
        updated_at: "2024-03",
      }),
      client("Closed", {
        city: "Amman",
        disabled: true,
        updated_at: "2024-04",
        latitude: 31.9,
        longitude: 35.9,
      }),
      client("مركز النور", { tags: [A1], distance: 10, latitude: 31.901, longitude: 35.9 }),
    ])
  })

  test.each([
    { text: "", found: ["Corner", "Amman Star", 'O\'Neil "50%"', "مركز النور"] },
    { text: "amman", found: ["Corner", "Amman Star", 'O\'Neil "50%"'] },
    { text: "النور", found: ["مركز النور"] },
    { text: "c?rn*r", found: ["Corner"] },
    { text: 'l "5', found: ['O\'Neil "50%"'] },
    { text: "%", found: ['O\'Neil "50%"'] },
    // With a filter, only names are searched, not the city.
    { text: "amman", tags: [T1, T2], found: ["Amman Star"] },
    { text: "amman", tags: [photo], found: ["Amman Star"] },
    { text: "", tags: [T1, T2], found: ["Corner", "Amman Star"] },
    { text: "", tags: [T1, T2, A1], found: ["Amman Star"] },
    { text: "", specialities: [speciality], found: ['O\'Neil "50%"'] },
  ])(
    "'$text' with the filters $tags $specialities finds $found",
    async ({ text, tags, specialities, found }) => {
      const answer = await clients.searchClients(text, tags, specialities)
      expect(namesOf(answer.clients)).toEqual(found)
      expect(answer.totalPages).toBe(found.length)
    },
  )

  test("in near-by mode the nearest come first, else the latest", async () => {
    expect(namesOf(await clients.getRecentlyAddedClients())).toEqual(['O\'Neil "50%"', "Corner"])
    expect(await new PlansHelper().setNearBy(true)).toBe(true)
    const { clients: found } = await clients.searchClients("", [A1])
    expect(namesOf(found)).toEqual(["مركز النور", "Amman Star"])
    expect(namesOf(await clients.getClients(true))).toEqual(['O\'Neil "50%"', "Corner"])
    await new PlansHelper().setNearBy(false)
  })

  test("clients around a place, measured anew", async () => {
    const place = { latitude: 31.9, longitude: 35.9 }
    const near = await clients.getNearByClients(111, 5, place)
    expect(near.map(({ name, distance }) => [name, distance])).toEqual([
      ["Amman Star", 0],
      ["مركز النور", 111],
    ])
    expect(await clients.getNearByClients(110, 5, place)).toHaveLength(1)
  })

  test("pages of 50", async () => {
    db.saveAll(
      "Client",
      Array.from({ length: 120 }, (_, index) => client(`Kiosk ${index}`)),
    )
    const pages = [1, 2, 3, 4].map((page) => clients.searchClients("kiosk", [], [], false, page))
    const answers = await Promise.all(pages)
    expect(answers.map(({ clients, totalPages }) => [clients.length, totalPages])).toEqual([
      [50, 3],
      [50, 3],
      [20, 3],
      [0, 3],
    ])
    expect(await clients.searchClientsForAdminFilter(50, "CLOSED")).toEqual([
      { client_id: "Closed", name: "Closed" },
    ])
  })
})

test("specialities are selected, found in both languages, and pulled anew", async () => {
  const db = await openTestDatabase()
  const speciality = (_id: string, local_name: string | null, disabled = false) => ({
    _id,
    name: _id,
    local_name,
    disabled,
    is_selected: false,
  })
  const dairy = speciality("Dairy", "ألبان")
  await clients.updateSpecialities([dairy, speciality("Old", "قديم", true), speciality("Sweets", null)])
  for (const id of ["Dairy", "Old", "Sweets"]) await clients.updateSpeciality(id)
  expect(namesOf(await clients.getSelectedSpecialities())).toEqual(["Dairy", "Sweets"])
  expect(namesOf(await clients.filterSpecialities("لبا"))).toEqual(["Dairy"])

  const broken = { _id: "Broken" }
  await clients.updateSpecialities([dairy, broken, speciality("New", null)])
  expect(namesOf(await clients.getSelectedSpecialities())).toEqual(["Sweets"])
  expect([db.get("Speciality", "New")?._id, db.get("Speciality", "Broken")]).toEqual(["New", undefined])
  await clients.resetSpecialities()
  expect(await clients.getSelectedSpecialities()).toEqual([])
})

test("a job category is added to a client and taken away once", async () => {
  const db = await openTestDatabase()
  db.save("Client", { client_id: "c", job_category: [{ _id: "a", jobs: [] }] })
  const categories = () => db.get("Client", "c")?.job_category.map(({ _id }) => _id)
  expect(await clients.addJobCategoryToClient({ _id: "a" }, "c")).toBe(true)
  expect(await clients.addJobCategoryToClient({ _id: "unknown" }, "c")).toBe(false)
  expect(categories()).toEqual(["a", "a"])
  expect(await clients.deleteJobCategoryById("a", "c")).toBe(true)
  expect(await clients.deleteJobCategoryById("b", "c")).toBe(true)
  expect(categories()).toEqual(["a"])
})
