import { HERE } from "../../../../back-office/call"
import { record, text } from "../../../../back-office/json"
import { isMongoId } from "../../../utils/ids"
import { deeds, fileId, hasFile, type Write } from "./deeds"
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

/** What isn't as it should be when all is well: each write at the back office once and whole, or waiting with a reason. */
export async function mistakesIn(writes: readonly Write[], line: Line, shown: readonly string[]) {
  const mistakes: string[] = []
  const safe = writes.filter(({ isSafe }) => isSafe)
  const isRefused = (write: Write) => line.refused.has(queuedAs(write))
  const startOf = ({ body }: Write) =>
    safe.find(({ kind, body: { visit_id } }) => kind === "start" && visit_id && visit_id === body.visit_id)
  /** Of several changes of a record the last one counts, also when it is refused. */
  const isLast = (write: Write) => write === safe.findLast(({ kind }) => kind === write.kind)
  const isOutdated = (write: Write) => Boolean(deeds[write.kind].changes) && !isLast(write)
  /** The back office never takes it, or the start of its visit. */
  const isStuck = (write: Write) =>
    !isOutdated(write) && [write, startOf(write)].some((other) => other && isRefused(other))

  for (const [index, write] of safe.entries()) {
    const { kind, body } = write
    const { changes, file, isQueuedFirst } = deeds[kind]
    const complain = (what: string) => mistakes.push(`${kind} ${body.sync_id} ${what}`)
    if (isStuck(write)) {
      const reason = storage.get("UnSynced", queuedAs(write))?.responseData ?? ""
      if (!/Never|Waits for/.test(reason)) complain(`doesn't say why it waits: ${reason}`)
      if (acceptedAt(write) >= 0) complain("overtook what it has to wait for")
      continue
    }
    if (isOutdated(write)) continue

    const rows = rowsOf(write)
    const row = record(rows[0])
    if (rows.length !== 1) complain(`is ${rows.length} times at the back office`)
    else if (changes && row.time !== body.time) complain("was overwritten by an older change")
    else if (file && hasFile(write) && (await contentOf(file(row))) !== body.sync_id)
      complain("lost its file")
    if (kind === "start" && !row.start_time) complain("didn't arrive")
    if (kind === "end" && row.end_time !== body.time) complain("didn't arrive")

    const start = startOf(write)
    if (start && acceptedAt(write) < acceptedAt(start)) complain("came before the start of its visit")
    // The queue's own order. What is sent directly may overtake what still waits.
    const isWaiting = (other: Write) => deeds[other.kind].isQueuedFirst && !isStuck(other)
    const inOrder = safe.slice(0, index).filter((other) => isWaiting(other) && startOf(other) === start)
    const overtaken = isQueuedFirst && start && inOrder.find((other) => line.isLater(other, write))
    if (overtaken) complain(`was sent before the ${overtaken.kind}`)
  }

  const expected = safe.filter(isStuck).map(queuedAs).sort().join()
  const queued = storage.select("UnSynced", ["sync_id"]).map(({ sync_id }) => sync_id)
  if (queued.sort().join() !== expected) mistakes.push(`In the queue: ${queued}, instead of ${expected}`)
  if ([...shown].sort().join() !== expected) mistakes.push(`On the screen: ${shown}, instead of ${expected}`)

  const files = writes.filter(({ kind }) =>
    ["photo", "invoice", "storeCheck", "reminder"].includes(kind),
  ).length
  const registered = world.tables.media.size - line.filesBefore
  if (registered > files + line.refusedFiles)
    mistakes.push(`${registered} files are stored, instead of ${files}`)
  const left = safe.filter((write) => !isStuck(write) && storage.get("UnsyncedMedia", fileId(write.body)))
  for (const { kind, body } of left)
    mistakes.push(`The file of ${kind} ${body.sync_id} is still on the phone`)
  return mistakes
}

async function contentOf(file: unknown) {
  const address = isMongoId(file) ? text(record(world.tables.media.find(file)).publicUrl) : text(file)
  if (address.includes("/files/")) return (await office.fetch(address.replace(HERE, "http://office"))).text()
  return Buffer.from(address.replace(/^data:[^,]*,/, ""), "base64").toString()
}
