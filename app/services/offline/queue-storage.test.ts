import { database } from "../../database/records"
import { openTestDatabase } from "../../database/testing"
import { formatRequestToRealm, UnSyncedHelper } from "./un-synced-helper"
import { UnsyncedMediaHelper } from "./unsynced-media-helper"

const queue = new UnSyncedHelper()
beforeEach(() => openTestDatabase())

const request = (sync_id: string, changes = {}) => ({
  ...formatRequestToRealm({ sync_id }, "activity-photo", "photo"),
  ...changes,
})

test("the first request under a sync id stays, changes reach it, and a sent one doesn't come back", async () => {
  expect(await queue.addUnsyncedRequest(request("a", { time: 1 }))).toBe(true)
  expect(await queue.addUnsyncedRequest(request("a", { time: 2 }))).toBe(true)
  await queue.updateUnsyncedRequestData("a", { isSentToServer: true })
  expect(await queue.getUnsyncedRequest("a")).toMatchObject({ time: 1, isSentToServer: true, type: "photo" })

  expect(await queue.removeUnsyncedRequest("a")).toBe(true)
  expect(await queue.updateUnsyncedRequestData("a", { payload: "{}" })).toBe(true)
  expect(await queue.getUnsyncedRequest("a")).toBeNull()
})

test("what can be sent is listed as it was recorded, whatever the clock said; a user sees less", async () => {
  const stored = [
    request("early", { time: 9 }),
    request("event", { time: 5, type: "events-log" }),
    request("late", { time: 1 }),
  ]
  for (const one of [...stored, request("empty", { payload: "" }), request("timeless", { time: 0 })]) {
    await queue.addUnsyncedRequest(one)
  }
  const ids = (list: { sync_id: string }[] | Error) =>
    list instanceof Error ? list : list.map((one) => one.sync_id)
  expect(ids(await queue.getAllUnSyncedRequests())).toEqual(["early", "event", "late"])
  expect(ids(await queue.getAllUnsyncedRequestsFromRealm())).toEqual(["early", "late"])
})

test("the listener hears of requests that come and go, not of those that change", async () => {
  const changed = jest.fn()
  await queue.listenToRealmChanges(changed)
  await queue.addUnsyncedRequest(request("a"))
  await queue.addUnsyncedRequest(request("b"))
  await queue.updateUnsyncedRequestData("a", { responseData: "{}" })
  expect(changed).toHaveBeenCalledTimes(2)
  await queue.deleteUnSyncSchema()
  expect(changed).toHaveBeenCalledTimes(4)
  expect(await queue.thereIsUnsyncedRequests()).toBe(false)
})

test("files wait beside their request, whole", async () => {
  const file = { _id: "m1", uri: "data:image/png;base64,AAAA", time: 7 }
  expect(await queue.addMediaToUnsynced([file, { _id: "m2" }], "a")).toBe(true)
  expect(await UnsyncedMediaHelper.getMediaPayloadById("m1")).toEqual(file)
  expect(database().get("UnsyncedMedia", "m1")).toMatchObject({ module_media_id: "a", time: 7 })
  await UnsyncedMediaHelper.resetByModuleMediaId("a")
  expect(await UnsyncedMediaHelper.getMediaPayloadById("m2")).toBeNull()
})
