import { database } from "../../database/records"
import { endAfter, reopenTestDatabase } from "../../database/testing"
import { sweepFiles } from "../../helpers/kept-files-helper"
import { openWork } from "../../helpers/open-work"
import { VisitHelper } from "../../helpers/visit-helper"
import { files } from "../../platform/files"
import { startTestOffice } from "../../services/api/testing"
import { type KeptPhoto, keepFile, listKeptFiles } from "../../utils/kept-files"
import { until } from "../../utils/testing"
import type { RootStore } from "../root-store/root-store"
import { permit, phoneAtClient } from "../visit-store/testing"

jest.mock("expo-battery", () => ({ getBatteryLevelAsync: async () => 0.5 }))

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

let taken = 0
const takePhoto = async (): Promise<KeptPhoto> => {
  const _id = `photo-${taken++}`
  const uri = await keepFile(await files.download(`data:image/jpeg;base64,${btoa(_id)}`, _id))
  return { _id, uri, type: "image", media_type: "image", time: taken }
}

const visit = async (namespace: string) => {
  const phone = await phoneAtClient(namespace)
  await phone.stores.visitStore.startVisit()
  const [category] = phone.stores.visitStore.currentVisitData.visitJobsCategories ?? []
  const job = { job: true, job_category_id: category?._id, job_id: category?.jobs?.[0]?._id }
  return { ...phone, job, company: office.world(namespace) }
}

const submit = async ({ photoDetailsStore, visitStore }: RootStore, job?: object) =>
  photoDetailsStore.submitPhoto({ ...(await visitStore.photoEnvelope(job)), photo: null })

test("an activity is recorded whole or not at all, whenever the application ends, and arrives once", async () => {
  const { company, job, restart, stores } = await visit("killed")
  await stores.networkInfoStore.setIsConnected(false)
  const isDone = () => database().get("SavedJob", `${job.job_id}`)?.done
  let recorded = 0
  for (let steps = 0, isOver = false; !isOver; steps++) {
    stores.photoDetailsStore.updateImages(await Promise.all(Array.from({ length: 5 }, takePhoto)))
    endAfter(steps)
    const body = stores.visitStore.activityEnvelope()
    const note = body.then((envelope) =>
      stores.noteStore.postNewNote({ ...envelope, content: `After ${steps}` }),
    )
    await note
      .then(() => submit(stores, job))
      .then(
        () => {
          isOver = true
        },
        () => {},
      )

    reopenTestDatabase()
    await sweepFiles()
    const activities = database().list("UnSynced", 'type == "photo"').length
    const isRecorded = activities > recorded
    expect(isDone()).toBe(isRecorded)
    recorded = activities
    expect(database().list("UnsyncedMedia")).toHaveLength(5 * recorded)
    // Photos that aren't in the queue yet can still be submitted.
    const open = openWork().photos ?? []
    expect(open).toHaveLength(isRecorded ? 0 : 5)
    expect(await listKeptFiles()).toHaveLength(5 * recorded + open.length)
    await new VisitHelper().updateCurrentVisitJobStatus(job.job_category_id, job.job_id, false)
  }

  const notes = database().list("UnSynced", 'type == "note"').length
  await (await restart()).synchronizationStore.syncUnsycedRequests()
  // Pictures are uploaded beside the queue, and the requests that name them follow.
  await until(() => database().list("UnSynced").length === 0)
  const sent = (call: string) =>
    company.calls(call).map(({ times, body }) => ({ times, ...(body as object) }))
  expect(sent("POST /sales/activity-note")).toEqual(
    Array.from({ length: notes }, () => expect.objectContaining({ times: 1 })),
  )
  const photos = Array.from({ length: 5 }, () => expect.stringMatching(/^[\da-f]{24}$/))
  expect(sent("POST /sales/activity-photo")).toEqual(
    Array.from({ length: recorded }, () => expect.objectContaining({ times: 1, media: photos })),
  )
  expect(database().list("UnSynced")).toHaveLength(0)
  expect(await listKeptFiles()).toEqual([])
})

test("photos that can't be stored stay on the screen, with the caption; those of a job need no tag", async () => {
  const { job, stores } = await visit("refused")
  const { photoDetailsStore } = stores
  permit(stores, { repCanSkipPhotoTag: false })
  const photo = await takePhoto()
  photoDetailsStore.updateImages([photo])
  photoDetailsStore.updateCaption("Shelf")
  await expect(submit(stores)).rejects.toThrow("tag")
  endAfter(20)
  await expect(submit(stores, job)).rejects.toThrow("ended")
  reopenTestDatabase()
  expect(photoDetailsStore).toMatchObject({ images: [photo], caption: "Shelf", isLoading: false })
  await submit(stores, job)
  expect(photoDetailsStore).toMatchObject({ images: [], caption: "", isDone: true })

  // In a company without tags, a photo needs none.
  database().deleteAll("Tag")
  photoDetailsStore.updateImages([await takePhoto()])
  await submit(stores)
})

test("what was not submitted goes with its visit", async () => {
  const { stores } = await visit("ended")
  const photo = await takePhoto()
  stores.photoDetailsStore.updateImages([photo])
  stores.noteStore.updateNote("For this client only")
  const { tagStore } = stores
  const [tag] = await tagStore.getTagsByKey("photo").then(() => tagStore.photoTags)
  await tagStore.updateTagById(tag!._id)
  await tagStore.getSelectedTags()
  const body = await stores.visitStore.photoEnvelope()
  await stores.visitStore.forgetVisit()
  expect([stores.photoDetailsStore.images, stores.noteStore.message, tagStore.selectedTags]).toEqual([
    [],
    "",
    [],
  ])
  // A late submission fails: the photos were deleted with the visit.
  await expect(stores.photoDetailsStore.submitPhoto({ ...body, photo: null })).rejects.toThrow()
  expect(database().list("UnSynced", 'type == "photo"')).toHaveLength(0)
  await until(async () => !(await listKeptFiles()).includes(photo.uri))
})

test("what arrives after the end of its visit is not the next one's", async () => {
  const { client, stores } = await visit("late")
  const { mapStore, noteStore, photoDetailsStore, productSelectionStore, visitStore } = stores
  await visitStore.forgetVisit()
  photoDetailsStore.updateImages([await takePhoto()])
  noteStore.updateNote("For the former client")
  productSelectionStore.selectProduct({ product: "p" } as never)
  await mapStore._updateSelectedClient(client.client_id)
  await visitStore.startVisit()
  expect([photoDetailsStore.images, noteStore.message, productSelectionStore.selectedProducts]).toEqual([
    [],
    "",
    [],
  ])
})
