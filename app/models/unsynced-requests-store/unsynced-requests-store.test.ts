import { changesShown } from "../../database/followed"
import { device } from "../../platform/device"
import { signedInPhone, startTestOffice } from "../../services/api/testing"
import type { WriteType } from "../../services/offline/request-types"
import { formatRequestToRealm, UnSyncedHelper } from "../../services/offline/un-synced-helper"
import { Environment } from "../environment"
import { createRootStore } from "../root-store/root-store"

const queue = new UnSyncedHelper()
let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const add = (sync_id: string, type: WriteType = "photo", body = {}) =>
  queue.addUnsyncedRequest(formatRequestToRealm({ sync_id, ...body }, "activity-photo", type))

test("the support log holds what is listed, with its files and without the way in", async () => {
  const { api, token } = await signedInPhone("support-log")
  const company = office.world("support-log")
  const { synchronizationStore, unsyncedRequestsStore } = createRootStore(new Environment(api))
  const files = [{ _id: "m1", uri: "data:image/png;base64,AAAA" }, { _id: "m2" }]
  await queue.addMediaToUnsynced(files, "with files")
  for (const id of ["with files", "refused", "plain"]) await add(id, "photo", { note: id })
  await add("hidden", "events-log")
  company.fail({ call: "POST /sales/unsynced-log", status: 500 })

  await unsyncedRequestsStore.getUnsyncedRequestsFromRealm()
  await unsyncedRequestsStore.sendUnsyncedRequestsToServer()
  await changesShown()
  expect(unsyncedRequestsStore).toMatchObject({ sentCount: 2, sentToServerLoading: false })
  expect(unsyncedRequestsStore.unsyncedRequests.map(({ isSentToServer }) => isSentToServer)).toEqual([
    false,
    true,
    true,
  ])
  expect(synchronizationStore.countOfUnsyncedRequests).toBe(3)
  const logs = company.calls("POST /sales/unsynced-log").map(({ body }) => body)
  const meta_data = { method: "post", requestType: "photo" }
  expect(logs).toMatchObject([
    { data: { payload: { note: "with files", media_collection: files }, meta_data } },
    { data: { payload: { note: "refused" }, meta_data } },
    { data: { payload: { note: "plain" }, meta_data }, headers: { "X-Platform": device.platform } },
  ])
  expect(logs[2]).not.toHaveProperty("data.payload.media_collection")
  expect(JSON.stringify(logs)).not.toContain(token)
})

test("an open request shows what it says, not its megabytes", async () => {
  const { api } = await signedInPhone("details")
  const { unsyncedRequestsStore } = createRootStore(new Environment(api))
  await add("a", "form", { note: "Call back", photo: "A".repeat(1_000_000) })
  const { payload, responseData } = await unsyncedRequestsStore.getDetails("a")
  expect(payload).toMatchObject({ note: "Call back" })
  expect(JSON.stringify(payload).length).toBeLessThan(1000)
  expect(responseData).toEqual({})
})
