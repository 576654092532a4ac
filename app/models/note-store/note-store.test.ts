import { sweepFiles } from "../../helpers/kept-files-helper"
import { files } from "../../platform/files"
import { startTestOffice } from "../../services/api/testing"
import { keepFile, listKeptFiles } from "../../utils/kept-files"
import { phoneAtClient } from "../visit-store/testing"

let office: Awaited<ReturnType<typeof startTestOffice>>
beforeAll(async () => {
  office = await startTestOffice()
})
afterAll(() => office.close())

test("a note and photos that aren't sent yet are still there when the application starts anew", async () => {
  const { restart, stores } = await phoneAtClient("another language")
  await stores.visitStore.startVisit()
  const uri = await keepFile(await files.download(`data:image/jpeg;base64,${btoa("shelf")}`, "shelf"))
  const photo = { _id: "shelf", uri, type: "image", media_type: "image", time: 1 } as const
  stores.photoDetailsStore.updateImages([photo])
  stores.noteStore.updateNote("The owner wants")
  await new Promise((resolve) => setTimeout(resolve, 400))

  const { noteStore, photoDetailsStore } = await restart()
  await sweepFiles()
  expect([noteStore.message, photoDetailsStore.images]).toEqual(["The owner wants", [photo]])
  expect(await listKeptFiles()).toContain(uri)
})
