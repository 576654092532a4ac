/*
 * Measures the time to send twenty photos against plain uploads of the same bytes, and the memory
 * held for thirty photos against one. Both go through `send`, which records an activity and waits
 * for its delivery, while a replaced `fetch` plays the back office in the same process. That
 * `fetch` awaits `received` during every upload, which is how the memory benchmark gets to look in
 * the middle of a delivery. The photos are files in a temporary folder that is removed at the end.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { setFlagsFromString } from "node:v8"
import { runInNewContext } from "node:vm"
import { recordIds } from "../app/database/record-ids"
import { database } from "../app/database/records"
import { openTestDatabase } from "../app/database/testing"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { recordActivity } from "../app/models/visit-store/record-activity"
import { files as phoneFiles } from "../app/platform/files"
import { Api } from "../app/services/api"
import { generateUUID } from "../app/utils/ids"
import { type KeptPhoto, keepFile } from "../app/utils/kept-files"
import { compare } from "./compare"

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

const megabyte = 1_000_000
/**
 * The text is repeated until it fills all 3,000,000 bytes.
 */
const picture = Buffer.alloc(3 * megabyte, "a photo")
const taken = join(folder, "taken")
const sent = join(folder, "sent")

/** What the camera does for every photo. */
const takePhoto = async (): Promise<KeptPhoto> => {
  const _id = generateUUID()
  const cache = join(folder, _id)
  writeFileSync(cache, picture)
  return {
    _id,
    uri: await keepFile(cache),
    type: "image",
    media_type: "image",
    time: Date.now(),
  }
}

/** Stands for a back office that accepts everything, and writes the files to the disk. */
let received = async () => {}
/**
 * Numbers the stored media, so that each answer has its own id: the eleventh file gets 23 zeros
 * and an "a".
 */
let files = 0
globalThis.fetch = async (address, { method, body } = {}) => {
  if (method === "PUT") {
    writeFileSync(sent, body as Uint8Array)
    await received()
  }
  const signedUrl = "http://office/signed"
  const media = { _id: (files++).toString(16).padStart(24, "0"), signedUrl, mime_type: "image/jpeg" }
  return new Response(String(address).includes("media-storage") ? JSON.stringify(media) : "{}", {
    headers: { "Content-Type": "application/json" },
  })
}

const phone = async () => {
  await openTestDatabase("phone")
  const user = { access_token: "token", exp: Date.now() + 86_400_000, namespace: "demo" }
  database().save("User", { _id: recordIds.USER_SCHEMA_ID, ...user })
  return createRootStore(new Environment(new Api()))
}

/** Records an activity with its pictures, and waits until the back office has accepted it. */
const send = async (stores: Awaited<ReturnType<typeof phone>>, photos: readonly KeptPhoto[]) => {
  const sync_id = generateUUID()
  const media = photos.map(({ _id }) => ({ _id, done: false }))
  const body = { sync_id, visit_id: "", media }
  await recordActivity(stores, { type: "photo", path: "activity-photo", body, files: photos })
  const { state } = await stores.synchronizationStore.deliver(sync_id)
  // Without this check, a delivery that stops early would count as a very fast one.
  if (state !== "accepted") throw new Error(`The activity is ${state}`)
}

compare(
  "sending twenty pictures, to putting each there",
  1.5,
  async () => {
    const stores = await phone()
    // Each round sends its own set, so no photo is sent twice and taking them is kept apart from
    // sending them. There must be a set for every round: past the 22 sets, `ours` would send an
    // empty list.
    const prepared = Array.from({ length: 22 }, () => Promise.all(Array.from({ length: 20 }, takePhoto)))
    writeFileSync(taken, picture)
    return {
      async bare() {
        for (let index = 0; index < 20; index++) {
          const body = await phoneFiles.readAsBytes(taken)
          await (await fetch("http://office/signed", { method: "PUT", body })).text()
        }
      },
      ours: async (round) => send(stores, (await prepared[round]) ?? []),
    }
  },
  21,
)

// Setting the flag in a running process doesn't add `gc` to the global object that already exists,
// but a context created afterwards has it. That is why the function is fetched from a new context.
setFlagsFromString("--expose_gc")
const collectGarbage: () => void = runInNewContext("gc")

/** The most memory, in megabytes, that is used from the first photo until the last one is sent. */
const heldFor = async (count: number) => {
  const stores = await phone()
  const held = async () => {
    // One run of the garbage collector doesn't free everything.
    for (let time = 0; time < 3; time++) {
      collectGarbage()
      await new Promise((resolve) => setTimeout(resolve, 5))
    }
    // The bytes of a Buffer lie outside the JavaScript heap, so `heapUsed` alone would miss the
    // pictures.
    const { heapUsed, external } = process.memoryUsage()
    return (heapUsed + external) / megabyte
  }
  const before = await held()
  let most = 0
  // The upload stands still while this measures, so what the application holds for it is still in
  // memory. The function stays in place after the run, and would slow down any timing of uploads
  // that came later.
  received = async () => {
    most = Math.max(most, (await held()) - before)
  }
  for (let index = 0; index < count; index++)
    stores.photoDetailsStore.updateImages([...stores.photoDetailsStore.images, await takePhoto()])
  // Measures once with all photos taken and none sent, which no upload would show.
  await received()
  await send(stores, stores.photoDetailsStore.images)
  return most
}
compare(
  "memory for thirty photos in a row, to one",
  2,
  () => ({ bare: () => heldFor(1), ours: () => heldFor(30) }),
  5,
  "MB",
)
