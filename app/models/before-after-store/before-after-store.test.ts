import { database } from "../../database/records"
import { endAfter, reopenTestDatabase } from "../../database/testing"
import { startTestOffice } from "../../services/api/testing"
import type { KeptPhoto } from "../../utils/kept-files"
import { phoneAtClient } from "../visit-store/testing"

jest.mock("expo-battery", () => ({ getBatteryLevelAsync: async () => 0.5 }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

const photo = (_id: string): KeptPhoto => ({
  _id,
  uri: `kept:${_id}.jpeg`,
  type: "image",
  media_type: "image",
  time: 1,
})

test("the task outlives a restart with its times, and goes only when it is queued", async () => {
  const { restart, stores } = await phoneAtClient("task")
  await stores.visitStore.startVisit()
  const clock = jest.spyOn(Date, "now")
  const at = (time: number) => clock.mockReturnValue(time)
  const { beforeAfterStore } = stores
  at(1)
  const isKept = beforeAfterStore.addMediaToBeforeAfter(photo("a"), "start_media")
  // The photo shows before it is stored: the representative may press "next" at once.
  expect(beforeAfterStore.beforeAfterData.start_media).toEqual([photo("a")])
  await isKept
  at(2)
  await beforeAfterStore.addMediaToBeforeAfter(photo("b"), "start_media")
  at(3)
  for (const id of ["c", "d"]) await beforeAfterStore.addMediaToBeforeAfter(photo(id), "end_media")
  at(5)
  await beforeAfterStore.deleteMedia("d", "end_media")
  await beforeAfterStore.deleteMedia("a", "start_media")
  await beforeAfterStore.updateBeforeAfterStoreByKey("caption", "Painted")
  clock.mockRestore()
  const draft = {
    start_media: [photo("b")],
    end_media: [photo("c")],
    start_photo_time: 1,
    end_photo_time: 5,
    caption: "Painted",
  }
  expect(beforeAfterStore.beforeAfterData).toEqual(draft)

  const again = await restart()
  await again.networkInfoStore.setIsConnected(false)
  const submit = async () =>
    again.beforeAfterStore.submitBeforeAfter(await again.visitStore.photoEnvelope({ job: true }))
  endAfter(25)
  await expect(submit()).rejects.toThrow("ended")
  reopenTestDatabase()
  await again.beforeAfterStore.getBeforeAfterDataFromRealm()
  expect(again.beforeAfterStore.beforeAfterData).toEqual(draft)

  await submit()
  expect(database().list("BeforeAfter")).toHaveLength(0)
  const [task] = database().list("UnSynced", 'type == "before_after"')
  expect(JSON.parse(task?.payload ?? "")).toMatchObject({
    start_time: 1,
    end_time: 5,
    caption: "Painted",
    start_media: [{ _id: "b", done: false }],
    end_media: [{ _id: "c", done: false }],
  })
  await expect(submit()).rejects.toThrow("Empty")
})
