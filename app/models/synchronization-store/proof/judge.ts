import { HERE } from "../../../../back-office/call"
import { record, text } from "../../../../back-office/json"
import { isMongoId } from "../../../utils/ids"
import { deeds, type Write } from "./deeds"
import { type Line, office, world } from "./line"
import { storage } from "./phone"

/** Under which id the queue has a write. */
const queuedAs = ({ kind, body }: Write) => (kind === "reminder" && deeds[kind].changes) || body.sync_id

/** When each write was accepted, as its place in the order. */
const acceptedAt = ({ body }: Write) =>
  [...world.answered.keys()].findIndex((write) => write.endsWith(` ${body.sync_id}`))

function rowsOf({ kind, body }: Write) {
  const { table, changes } = deeds[kind]
  return world.tables[table].filter((row) =>
    changes
      ? row._id === changes
      : table === "visits"
        ? row.visit_id === body.visit_id
        : row.sync_id === body.sync_id,
  )
}

/** Whether the phone or the back office has a write in the middle of which the application ended. */
export function isKept(write: Write) {
  const queued = storage.get("UnSynced", queuedAs(write))
  if (write.kind !== "reminder") return Boolean(queued) || acceptedAt(write) >= 0
  const times = [...rowsOf(write), JSON.parse(queued?.payload ?? "{}")].map(({ time }) => Number(time))
  return times.some((time) => time >= write.body.time)
}

/** Whether a write has to wait for ever, because the back office never takes it, or one that comes before it. */
function isStuck(write: Write, writes: readonly Write[], { refused }: Line) {
  const isBefore = ({ kind, body }: Write) =>
    kind === "start"
      ? body.visit_id !== undefined && body.visit_id === write.body.visit_id
      : kind === "client" && write.kind === "client" && body.time < write.body.time
  return writes.some((other) => refused.has(queuedAs(other)) && (other === write || isBefore(other)))
}

/** What isn't as it should be when all is well: each write at the back office once and whole, or waiting with a reason. */
export async function mistakesIn(writes: readonly Write[], line: Line, shown: readonly string[]) {
  const mistakes: string[] = []
  const safe = writes.filter(({ isSafe }) => isSafe)
  const stuck = safe.filter((write) => isStuck(write, safe, line))

  for (const write of safe) {
    const { kind, body } = write
    const complain = (what: string) => mistakes.push(`${kind} ${body.sync_id} ${what}`)
    if (stuck.includes(write)) {
      const reason = storage.get("UnSynced", queuedAs(write))?.responseData ?? ""
      if (!/Never|Waits for/.test(reason)) complain(`doesn't say why it waits: ${reason}`)
      if (acceptedAt(write) >= 0) complain("overtook what it has to wait for")
      continue
    }
    const rows = rowsOf(write)
    if (rows.length !== 1) complain(`is ${rows.length} times at the back office`)
    const row = record(rows[0])
    if (kind === "start" && !row.start_time) complain("didn't arrive")
    if (kind === "end" && row.end_time !== body.time) complain("didn't arrive")
    const { changes, file } = deeds[kind]
    const last = safe.findLast((other) => other.kind === kind && !stuck.includes(other))
    if (changes && write === last && row.time !== body.time) complain("was overwritten by an older change")
    if (file && rows.length === 1 && (await contentOf(file(row))) !== body.sync_id) complain("lost its file")
    const start = safe.find((other) => other.kind === "start" && other.body.visit_id === body.visit_id)
    if (start && !changes && acceptedAt(write) < acceptedAt(start))
      complain("came before the start of its visit")
  }

  const expected = stuck.map(queuedAs).sort().join()
  const queued = storage.select("UnSynced", ["sync_id"]).map(({ sync_id }) => sync_id)
  if (queued.sort().join() !== expected) mistakes.push(`In the queue: ${queued}, instead of ${expected}`)
  if ([...shown].sort().join() !== expected) mistakes.push(`On the screen: ${shown}, instead of ${expected}`)
  const files = writes.filter(({ kind }) => kind === "photo" || kind === "invoice").length
  const registered = world.tables.media.size - line.filesBefore
  if (registered > files + line.refusedFiles)
    mistakes.push(`${registered} files are stored, instead of ${files}`)

  const arrived = safe.filter((write) => !stuck.includes(write)).map(queuedAs)
  const left = storage.list("UnsyncedMedia", "module_media_id IN $0", arrived).length
  if (left) mistakes.push(`${left} files are still on the phone`)
  return mistakes
}

async function contentOf(file: unknown) {
  const address = isMongoId(file) ? text(record(world.tables.media.find(file)).publicUrl) : text(file)
  if (address.includes("/files/")) return (await office.fetch(address.replace(HERE, "http://office"))).text()
  return Buffer.from(address.replace(/^data:[^,]*,/, ""), "base64").toString()
}
