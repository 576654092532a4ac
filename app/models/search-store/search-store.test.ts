import { changesShown } from "../../database/followed"
import { database } from "../../database/records"
import { ClientHelper } from "../../helpers/client-helper"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { formatRequestToRealm, UnSyncedHelper } from "../../services/offline/un-synced-helper"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const shop = (index: number) => ({ client_id: `${index}`, name: `Shop ${index}`, city: "Irbid" })

const phone = async (namespace: string) => {
  const { api } = await signedInPhone(namespace)
  const { searchStore, setupStore, tagStore } = createRootStore(new Environment(api))
  const names = () => searchStore.clients.map(({ name }) => name)
  return { world: office.world(namespace), searchStore, setupStore, tagStore, names }
}

/** Holds back the answer to the next question of this kind until the returned function is called. */
const holdUp = (question: "searchClients" | "getRecentlyAddedClients") => {
  const ask = ClientHelper.prototype[question] as (...given: unknown[]) => Promise<never>
  let release = () => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  jest.spyOn(ClientHelper.prototype, question).mockImplementationOnce(async function (
    this: ClientHelper,
    ...given
  ) {
    const answer = await ask.apply(this, given)
    await released
    return answer
  })
  return release
}

describe("a late answer", () => {
  test.each([
    { title: "leaves a newer search alone", late: "searchClients" },
    { title: "of a refresh leaves a newer search alone", late: "getRecentlyAddedClients" },
  ] as const)("$title", async ({ title, late }) => {
    const { searchStore, names } = await phone(title)
    database().saveAll("Client", [1, 2].map(shop))
    const release = holdUp(late)
    const slow =
      late === "searchClients" ? searchStore.searchClients("1", false) : searchStore.refreshClientList()
    await searchStore.searchClients("2", false)
    release()
    await slow
    expect(names()).toEqual(["Shop 2"])
    expect(searchStore).toMatchObject({ searchTerm: "2", refreshing: false, isLoading: false })
  })

  test("doesn't come back into a list that was closed", async () => {
    const { searchStore, names } = await phone("closed")
    database().saveAll("Client", [1, 2].map(shop))
    const release = holdUp("searchClients")
    const slow = searchStore.searchClients("", false)
    searchStore.resetStore()
    release()
    await slow
    expect(names()).toEqual([])
  })
})

test("pages come once each and in their order, and stay through a refresh", async () => {
  const { searchStore, names } = await phone("pages")
  database().saveAll(
    "Client",
    Array.from({ length: 120 }, (_, index) => shop(index)),
  )
  await searchStore.searchClients("irbid", false)
  expect([searchStore.totalPages, searchStore.nextPage, names().length]).toEqual([3, 2, 50])
  expect(searchStore.foundCount).toBe(120)

  // The list reports its end more than once.
  await Promise.all([2, 2].map((page) => searchStore.searchClients("irbid", false, page)))
  await searchStore.searchClients("irbid", false, 2)
  await searchStore.searchClients("irbid", false, 4)
  expect(names()).toEqual(Array.from({ length: 100 }, (_, index) => `Shop ${index}`))

  database().save("Client", { client_id: "70", name: "New name" })
  await changesShown()
  expect([names().length, names()[70], searchStore.nextPage]).toEqual([100, "New name", 3])
  await searchStore.searchClients("irbid", false, 3)
  expect(names()).toHaveLength(120)
  // The representative comes back to the list from a client.
  await searchStore.searchClients("irbid", false)
  expect(names()).toHaveLength(120)
  for (const text of ["shop 7", "shop ٧"]) {
    await searchStore.searchClients(text, false)
    expect([names().length, searchStore.nextPage]).toEqual([10, 2])
  }
})

test("a name with Arabic digits is found by them", async () => {
  const { searchStore, names } = await phone("digits")
  database().saveAll("Client", [shop(7), { client_id: "stars", name: "محل ٧ نجوم" }])
  await searchStore.searchClients("محل ٧", false)
  expect(names()).toEqual(["محل ٧ نجوم"])
})

test("a refresh brings what the back office changed into the search that is on the screen", async () => {
  const { world, searchStore, setupStore, tagStore, names } = await phone("refresh")
  await setupStore.getAllClients()
  const { client_id, name } = database().list("Client", "disabled == false AND tags.@size > 0")[0]!
  await searchStore.searchClients(name!, false)
  await searchStore.getTotalClientsCount()
  expect(names()).toContain(name)

  world.tables.clients.put({ _id: client_id, name: `${name} and Sons` })
  await searchStore.refreshClientsAndJourney()
  expect(names()).toContain(`${name} and Sons`)
  expect(searchStore).toMatchObject({ searchTerm: name, refreshing: false })
  expect(searchStore.totalClientsCount).toBe(await new ClientHelper().getClientsCount())

  const shown = names()
  jest.spyOn(ClientHelper.prototype, "searchClients").mockRejectedValueOnce(new Error("The disk is broken"))
  await expect(searchStore.refreshClientList()).rejects.toThrow("The disk is broken")
  expect([names(), searchStore.refreshing, searchStore.isLoading]).toEqual([shown, false, false])
  world.fail({ call: "GET /sales/client", status: 500 })
  await expect(searchStore.refreshClientsAndJourney()).rejects.toThrow("connection")
  expect(names()).toEqual(shown)

  // With a filter, only clients with one of the tags are found.
  const [tag] = database().get("Client", client_id)!.tags
  await tagStore.updateTagById(tag!._id)
  await tagStore.getSelectedTags()
  await searchStore.searchClients("")
  const carriers = database().list("Client", "disabled == false AND ANY tags._id == $0", tag!._id)
  expect(names().sort()).toEqual(carriers.map((client) => client.name).sort())
})

test("the number of matches has the new client who waits, and one with an unsent change only once", async () => {
  const { searchStore } = await phone("counted")
  const client_id = "a".repeat(24)
  database().save("Client", { client_id, name: "Irbid Kiosk" })
  const queue = new UnSyncedHelper()
  const name = "Irbid Kiosk"
  const [added, changed] = [
    { sync_id: "new", name },
    { sync_id: "changed", name },
  ]
  await queue.addUnsyncedRequest(formatRequestToRealm(added, "client", "create-client"))
  await queue.addUnsyncedRequest(formatRequestToRealm(changed, `client/${client_id}`, "update-client"))
  searchStore.showRecorded()
  await searchStore.searchClients("irbid", false)
  expect([searchStore.onTop.length, searchStore.matchCount]).toEqual([2, 2])
})

test("a new client on the open list bears the name that the office gives him", async () => {
  const { searchStore } = await phone("renamed")
  searchStore.showRecorded([{ name: "Kiosk", syncId: "new", isWaiting: true }])
  await searchStore.getRecordedClients()
  const client_id = "a".repeat(24)
  for (const name of ["Kiosk", "Irbid Kiosk"]) {
    database().save("Client", { client_id, name })
    await changesShown()
    expect(searchStore.onTop).toMatchObject([{ client_id, name }])
  }
})
