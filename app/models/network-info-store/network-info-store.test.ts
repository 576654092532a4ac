/*
 * Runs the network store against a test office, to see when a phone counts as online and when its
 * clock is accepted. Each phone has its own namespace and a full root store, since going online
 * replays requests through another store. The store's flag and the transport are read as a pair,
 * because a report has to switch both.
 */
import { storage } from "../../platform/storage"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import { ApiTransport } from "../../services/api/transport/api-transport"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const phone = async (namespace: string) => {
  const { api } = await signedInPhone(namespace)
  const { networkInfoStore } = createRootStore(new Environment(api))
  const isOnline = () => [networkInfoStore.isConnected, ApiTransport.get() === ApiTransport.api]
  return { api, company: office.world(namespace), networkInfoStore, isOnline }
}

test("back online, what waits goes out first; then the latest report counts", async () => {
  const { api, company, networkInfoStore, isOnline } = await phone("replay")
  await networkInfoStore.changeReachability(false)
  expect(isOnline()).toEqual([false, false])
  company.fail({ call: "POST *", lose: "request" })
  await api.postNewNote({ note: "waits" }).catch(() => {})

  // The delay keeps the replay running at the check after 20 ms, while two more reports come in.
  // The note must still go out once.
  company.fail({ call: "POST *", delayMs: 100 })
  const back = networkInfoStore.changeReachability(true)
  await networkInfoStore.changeReachability(false)
  const backAgain = networkInfoStore.changeReachability(true)
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(isOnline()).toEqual([false, false])
  await Promise.all([back, backAgain])
  expect(company.calls("POST /sales/activity-note")).toHaveLength(1)
  expect(isOnline()).toEqual([true, true])

  await networkInfoStore.changeReachability(false)
  const late = networkInfoStore.changeReachability(true)
  // This report comes while the one before still waits for its replay, which then finds that it is
  // no longer the latest and switches nothing.
  await networkInfoStore.changeReachability(false)
  await late
  expect(isOnline()).toEqual([false, false])
})

test("the first report sets the transport too, also when it brings nothing new", async () => {
  const { networkInfoStore, isOnline } = await phone("first")
  ApiTransport.setIsConnected(false)
  await networkInfoStore.changeReachability(true)
  expect(isOnline()).toEqual([true, true])
})

// A difference has to be below 100,000 ms. Time that passes during the test shrinks a lead, so
// 100,000 ahead could be measured as 99,997 and agree; hence 101,000. A lag only grows. An unknown
// time gives NaN, which is below nothing.
test.each([
  { title: "a second apart", time: () => Date.now() + 1000, agrees: true, kept: "No" },
  { title: "100 seconds ahead", time: () => Date.now() + 101_000, agrees: false, kept: "Yes" },
  { title: "100 seconds behind", time: () => Date.now() - 100_000, agrees: false, kept: "Yes" },
  { title: "unknown", time: () => undefined, agrees: false, kept: "Yes" },
])("after an offline period, a clock that is $title: agrees $agrees", async ({ time, agrees, kept }) => {
  const { api, networkInfoStore } = await phone("clock")
  await networkInfoStore.setIsConnected(false)
  jest.spyOn(api, "getServerTime").mockImplementation(async () => ({ time: time() }) as never)
  expect(await networkInfoStore.checkServerTime()).toBe(agrees)
  expect(networkInfoStore.wasOffline).toBe(!agrees)
  expect(await storage.read("wasOffline")).toBe(kept)
})
