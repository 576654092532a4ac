import { env } from "../../env"
import { mediaTypes } from "../../utils/file-kinds"
import type { Api } from "."
import { signedInPhone, startTestOffice } from "./testing"
import { putSignedUrl } from "./transport/signed-upload"

let office: Awaited<ReturnType<typeof startTestOffice>>
let api: Api
beforeAll(async () => {
  office = await startTestOffice()
  ;({ api } = await signedInPhone("media"))
})
afterAll(() => office.close())
const world = () => office.world("media")

// Begins as a JPEG does.
const content = Buffer.from("\xff\xd8\xff what the camera saw", "latin1")
const uri = (type: string) => `data:${type};base64,${content.toString("base64")}`
const picture = { mediaType: "image", type_name: "ImageAttachment" }
const document = { type_name: "FileAttachment" }

test.each([
  [
    { uri: uri("image/png"), name: "photo", type: "image/png" },
    { ...picture, file_name: "photo.png", mime_type: "image/png" },
  ],
  [{ uri: uri("image/webp") }, { ...picture, file_name: "orvanta.webp", mime_type: "image/webp" }],
  [{ uri: content.toString("base64") }, { ...picture, file_name: "orvanta.jpg", mime_type: "image/jpg" }],
  [
    { uri: uri("application/pdf"), name: "report", type: "application/pdf" },
    { ...document, file_name: "report.pdf", mediaType: "pdf" },
  ],
  [
    { uri: uri("application/pdf"), name: "a.b", type: "application/pdf" },
    { ...document, file_name: "a.b", mediaType: "pdf" },
  ],
  [
    { uri: uri(mediaTypes.xlsx), name: "prices.xlsx", type: mediaTypes.xlsx },
    { ...document, file_name: "prices.xlsx", mediaType: "xlsx" },
  ],
  [
    { uri: uri(mediaTypes.ppt), name: "plan", type: mediaTypes.ppt },
    { ...document, file_name: "plan.ppt", mediaType: "ppt" },
  ],
  [
    { uri: uri("application/octet-stream"), name: "Notes.DOC", type: "application/octet-stream" },
    { ...document, file_name: "Notes.DOC", mediaType: "doc" },
  ],
])("a file is registered as what it is, and its bytes arrive unchanged", async (file, described) => {
  world().received = []
  const progress = jest.fn()
  const answer = await api.addMediaStorage(file, progress)

  if (answer.kind !== "ok") throw new Error(answer.kind)
  expect(world().calls("POST /sales/media-storage")[0]!.query).toMatchObject(described)
  expect(progress.mock.calls.map(([fraction, , state]) => [fraction, state])).toEqual([
    [0, "Init"],
    [0.5, "InProgress"],
    [1, "Success"],
  ])
  const stored = await fetch(answer.media.publicUrl!)
  expect(Buffer.from(await stored.arrayBuffer())).toEqual(content)
})

test.each([
  { call: "POST /sales/media-storage", status: 500, kind: "server", error: "media error: SERVER_ERROR" },
  {
    call: "PUT /signed-upload/*",
    status: 403,
    kind: "rejected",
    error: "error in putSignedUrl: Error: Forbidden",
  },
])("an upload that breaks at $call says so", async ({ kind, error, ...fault }) => {
  for (const name of ["media", "undefined", ""]) office.world(name).fail(fault)
  const progress = jest.fn()
  expect(await api.addMediaStorage({ uri: uri("image/png") }, progress)).toMatchObject({ kind })
  expect(progress).toHaveBeenLastCalledWith(0.5, { error: expect.stringContaining(error) }, "Error")
})

test("a picture of which the media service gives no address was not uploaded", async () => {
  world().fail({ call: "POST /media/*", status: 200 })
  await expect(api.uploadImage(uri("image/png"))).rejects.toThrow("no address")
  expect(await api.uploadImage(uri("image/png"))).toEqual({
    kind: "ok",
    imgUrl: expect.stringContaining("http"),
  })
})

test("pictures of shelves lie with the others of the account, unless they have a place of their own", async () => {
  const before = world().calls("POST /media/*").length
  await api.uploadImageToAmmazonS3(uri("image/png"))
  jest.replaceProperty(env, "STORE_CHECK_NAMESPACE", "shelves")
  await api.uploadImageToAmmazonS3(uri("image/png"))
  expect(world().calls("POST /media/*")).toHaveLength(before + 1)
  expect(office.world("shelves").calls()).toHaveLength(1)
})

test.each([
  { title: "a file", send: (size: number) => putSignedUrl("https://storage.example", new Uint8Array(size)) },
  {
    title: "a picture",
    send: (size: number) => api.uploadImage(`data:image/png;base64,${"A".repeat(size)}`),
  },
])("$title gets the time that its size needs on a weak network", async ({ send }) => {
  jest.useFakeTimers()
  const network = jest.spyOn(globalThis, "fetch").mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 400_000))
    return new Response('{"photo":"https://media.example/1"}')
  })
  const sent = Promise.allSettled([send(4_000_000), send(1000)])
  await jest.advanceTimersByTimeAsync(400_000)
  jest.useRealTimers()
  network.mockRestore()
  expect(await sent).toMatchObject([{ status: "fulfilled" }, { status: "rejected" }])
})
