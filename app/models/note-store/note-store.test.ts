/*
 * Checks that unsent work of a visit comes back after a restart: the note, its photos, its job,
 * the cash sale and the lengths of shelves. Each test fills the stores of one phone, restarts it,
 * and reads the stores that the restart returns. The old stores would still hold the values in
 * memory and prove nothing.
 */
import { sweepFiles } from "../../helpers/kept-files-helper"
import { files } from "../../platform/files"
import { startTestOffice } from "../../services/api/testing"
import { keepFile, listKeptFiles } from "../../utils/kept-files"
import { until } from "../../utils/testing"
import { beginDraft, jobOfDraft } from "../job-store/by-job"
import { phoneAtClient } from "../visit-store/testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a note and photos that aren't sent yet are still there when the application starts anew, with their job", async () => {
  const { client, restart, stores } = await phoneAtClient("another language")
  // The cash sale begins before the visit.
  stores.salesStore.setupStructure("salesInvoice")
  stores.salesStore.openCheckout(true)
  await stores.visitStore.startVisit()
  const uri = await keepFile(await files.download(`data:image/jpeg;base64,${btoa("shelf")}`, "shelf"))
  const photo = { _id: "shelf", uri, type: "image", media_type: "image", time: 1 } as const
  stores.photoDetailsStore.updateImages([photo])
  await beginDraft("note", { job: true, job_id: "ask" })
  stores.noteStore.updateNote("The owner wants")
  // Nothing here awaits the storing of the typed text, so the restart has to leave time for it.
  await new Promise((resolve) => setTimeout(resolve, 400))

  const { noteStore, photoDetailsStore, salesStore } = await restart()
  // The photo's file belongs to work that isn't sent yet, so sweeping after the restart must spare
  // it.
  await sweepFiles()
  expect([noteStore.message, photoDetailsStore.images]).toEqual(["The owner wants", [photo]])
  expect(await listKeptFiles()).toContain(uri)
  // Without a job of its own, the screen gets the one kept with the draft; a job that is passed in
  // wins.
  expect(jobOfDraft("note", {})).toMatchObject({ job_id: "ask" })
  expect(jobOfDraft("note", { job_id: "other" })).toEqual({ job_id: "other" })
  // The basket is still a cash sale.
  expect(salesStore.cashSaleOf).toBe(client.client_id)
})

test("lengths of shelves outlast the end of the application, but not that of their screen", async () => {
  const { restart, stores } = await phoneAtClient("shelves")
  await stores.visitStore.startVisit()
  const lengths = async ({ shelfShareStore }: typeof stores) => {
    await shelfShareStore.getShelfShares()
    return shelfShareStore.shelfShares.map(({ shelf_share_length }) => shelf_share_length)
  }
  // Two rows are needed: the first gets a length, and the second shows that the length returns to
  // its own row alone.
  await until(async () => (await lengths(stores)).length > 1)
  const { shelfShares, updateInputsValue } = stores.shelfShareStore
  updateInputsValue("2.5", shelfShares[0]!._id, "SHELF_SHARE_LENGTH")
  await new Promise((resolve) => setTimeout(resolve, 400))

  const next = await restart()
  expect((await lengths(next)).slice(0, 2)).toEqual(["2.5", ""])
  next.shelfShareStore.forgetRows()
  expect((await lengths(next))[0]).toBe("")
})
