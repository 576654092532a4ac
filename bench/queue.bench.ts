/*
 * Measures the queue of unsent writes. Counting 2,000 of them, listing them and opening a large
 * one are held against the time of one screen frame, and the memory of a replay with 200 pictures
 * against that of a replay with one. The databases are files in a temporary folder, and the
 * current one is set through the shared `DB`, so code that changes phones has to call `pickUp`
 * first. During a replay every request fails.
 */
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { setFlagsFromString } from "node:v8"
import { runInNewContext } from "node:vm"
import { DB } from "../app/database"
import { openDatabase } from "../app/database/engine/database"
import { recordIds } from "../app/database/record-ids"
import { schemas, schemaVersion } from "../app/database/schemas"
import { Environment } from "../app/models/environment"
import { createRootStore } from "../app/models/root-store/root-store"
import { openSqlFile } from "../app/platform/sql/testing"
import { Api } from "../app/services/api"
import { UnSyncedHelper } from "../app/services/offline/un-synced-helper"
import { compare } from "./compare"

const folder = mkdtempSync(join(tmpdir(), "bench-"))
afterAll(() => rmSync(folder, { recursive: true }))

const megabyte = 1_000_000
/**
 * The prefix makes this slightly longer than a megabyte, which is how the replay below tells the
 * writes with a picture from the others.
 */
const picture = `data:image/jpeg;base64,${"A".repeat(megabyte)}`

/** A signed-in phone with forms in the queue, some of them with a picture. */
const phoneWith = (count: number, pictures: number) => {
  const db = openDatabase(openSqlFile(join(folder, `${count}-${pictures}.db`)), {
    schemas,
    version: schemaVersion,
  })
  const user = { access_token: "token", exp: Date.now() + 86_400_000, namespace: "demo" }
  db.save("User", { _id: recordIds.USER_SCHEMA_ID, ...user })
  // Puts a picture in every so many forms: 2,000 forms with 200 pictures give 10, so forms 0, 10,
  // 20 and so on up to 1990 have one. `count` should be a multiple of `pictures`, or the number of
  // pictures differs from the one returned, for which the replay waits.
  const perPicture = Math.floor(count / pictures)
  for (let index = 0; index < count; index++) {
    const sync_id = `form-${index}`
    const value = index % perPicture ? "No answer" : picture
    db.save("UnSynced", {
      sync_id,
      type: "form",
      method: "post",
      url: "http://office/sales/activity-form-result",
      payload: JSON.stringify({ sync_id, results: { shelf: { type: "photo", value } } }),
      time: index + 1,
    })
  }
  // Creating a phone also makes it the current one, so creating `single` further down takes the
  // place of `full` until `full` is picked up again.
  const pickUp = () => DB.set(db)
  pickUp()
  return { ...createRootStore(new Environment(new Api())), pickUp, pictures }
}
const full = phoneWith(2000, 200)
const frameMs = 1000 / 60

compare("counting 2,000 unsent requests, to a frame", 0.1, () => ({
  bare: () => frameMs,
  async ours() {
    await new UnSyncedHelper().countUnsyncedRequests()
  },
}))

compare("listing them, to a frame", 1, () => ({
  bare: () => frameMs,
  ours: () => full.unsyncedRequestsStore.getUnsyncedRequestsFromRealm(),
}))

compare("opening one with a megabyte, to a frame", 1, () => ({
  bare: () => frameMs,
  // Multiples of ten are the forms with a picture: round 7 opens "form-70".
  ours: (round) => full.unsyncedRequestsStore.getDetails(`form-${round * 10}`),
}))

setFlagsFromString("--expose_gc")
const collectGarbage: () => void = runInNewContext("gc")

/** The most memory, in megabytes, that is used while every write is tried and fails. */
const heldDuringReplay = async ({ pickUp, pictures, synchronizationStore }: typeof full) => {
  pickUp()
  let [most, tries] = [0, 0]
  const held = () => {
    collectGarbage()
    return process.memoryUsage().heapUsed / megabyte
  }
  const before = held()
  globalThis.fetch = async (_address, { body } = {}) => {
    // Only bodies with a picture raise `tries`, because the length is tested first. Collecting
    // garbage is slow, so one in twenty is measured: the 1st, the 21st and so on, ten times for
    // 200 pictures. With a single picture, the first try is the one measured.
    if (String(body).length > megabyte && tries++ % 20 === 0) most = Math.max(most, held() - before)
    // A TypeError is what `fetch` itself rejects with when the network fails.
    throw new TypeError("The network is gone")
  }
  await synchronizationStore.syncUnsycedRequests()
  // Writes with files go beside the others, so the replay may end before they are tried.
  while (tries < pictures) await new Promise((next) => setTimeout(next, 5))
  return most
}
compare(
  "memory while 200 pictures are sent, to one picture",
  2,
  () => {
    const single = phoneWith(1, 1)
    return { bare: () => heldDuringReplay(single), ours: () => heldDuringReplay(full) }
  },
  3,
  "MB",
)
