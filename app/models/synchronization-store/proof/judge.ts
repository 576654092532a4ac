import { HERE } from "../../../../back-office/call"
import { record, text } from "../../../../back-office/json"
import { recordIds } from "../../../database/record-ids"
import { isMongoId } from "../../../utils/ids"
import { contentOf, deeds, fileId, hasFile, jobs, type Write } from "./deeds"
import { storedFiles } from "./files"
import { type Line, office, world } from "./line"
import { storage } from "./phone"

/** The id under which the queue has a write. */
const queuedAs = ({ kind, body }: Write) => (kind === "reminder" && deeds[kind].changes) || body.sync_id

/** The place of a write in the order in which writes were accepted; -1 if it wasn't. */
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

/** Each change of a client adds its id to the comment. */
const isNamed = ({ body }: Write, { comment }: Record<string, unknown>) =>
  text(comment).includes(body.sync_id)

/** Whether the back office has a write, or a later one that includes it. */
export function hasArrived(write: Write) {
  const { kind, body } = write
  if (kind === "client") return rowsOf(write).some((row) => isNamed(write, row))
  if (kind === "reminder") return rowsOf(write).some(({ time }) => Number(time) >= body.time)
  return acceptedAt(write) >= 0
}

/** Whether the phone or the back office has a write. */
export function isKept(write: Write) {
  if (hasArrived(write)) return true
  const queued = storage.list("UnSynced").map(({ payload }) => JSON.parse(payload))
  if (write.kind === "client") return queued.some((body) => isNamed(write, body))
  const own = queued.find(({ sync_id }) => sync_id === queuedAs(write))
  return Boolean(own) && (write.kind !== "reminder" || own.time >= write.body.time)
}

/** Whether the reason of a waiting write lies in the write itself, and not in those before it. */
const saysWhy = (reason: string) => /Never|No answer|can't be uploaded/.test(reason)

/** Whether any write still waits for others. */
export const isHeldUp = () =>
  storage
    .select("UnSynced", ["responseData"])
    .toArray()
    .some(({ responseData }) => !saysWhy(responseData ?? ""))

/** A job of the running visit is marked as done exactly when its activity exists. */
export function jobMistakes(writes: readonly Write[]) {
  const visit = storage.get("Visit", recordIds.CURRENT_VISIT_ID)
  if (!visit) return []
  const ofVisit = writes.filter(({ kind, body }) => kind === "job" && body.visit_id === visit.visit_id)
  return jobs.flatMap((_id) => {
    // Read directly: linked records are cached until this database object writes, and here another one does.
    const isDone = Boolean(storage.get("SavedJob", _id)?.done)
    const activity = ofVisit.find(({ body }) => body.job_id === _id)
    const exists = Boolean(activity && isKept(activity))
    return isDone === exists ? [] : `The mark of ${_id} says ${isDone}, its activity exists: ${exists}`
  })
}

/**
 * The mistakes left when everything works again: each write must have arrived once and complete, or wait with a reason.
 */
export async function mistakesIn(writes: readonly Write[], line: Line, shown: readonly string[]) {
  const mistakes: string[] = []
  const safe = writes.filter(({ word }) => word === "safe")
  const startOf = ({ body }: Write) =>
    safe.find(({ kind, body: { visit_id } }) => kind === "start" && visit_id && visit_id === body.visit_id)
  /** The write is never accepted. */
  const isRefused = (write: Write) =>
    line.refused.has(queuedAs(write)) ||
    (deeds[write.kind].needsFile && hasFile(write) && line.refusedFiles.has(contentOf(write)))
  /** A later change of the same record has arrived, and includes this one. */
  const isReplaced = ({ kind }: Write, index: number) =>
    deeds[kind].changes && safe.slice(index + 1).some((later) => later.kind === kind && !isRefused(later))
  const isStuck = (write: Write) => isRefused(write) && !isReplaced(write, safe.indexOf(write))
  /** Both have arrived in this order, unless the first was refused at some time. */
  const isOrdered = (first: Write, second: Write) =>
    isRefused(first) ||
    line.wasRefused.has(first.body.sync_id) ||
    (line.wasFileRefused && deeds[first.kind].needsFile && hasFile(first)) ||
    acceptedAt(first) < acceptedAt(second)
  /** Later payments wait for a payment that never failed and whose visit could begin. */
  const isWaitedFor = (write: Write) =>
    write.kind === "payment" &&
    hasArrived(write) &&
    ![write, startOf(write)].some((one) => one && (isRefused(one) || line.hasFailed.has(one.body.sync_id)))

  for (const [index, write] of safe.entries()) {
    const { kind, body } = write
    const { changes, file } = deeds[kind]
    const complain = (what: string) => mistakes.push(`${kind} ${body.sync_id} ${what}`)
    if (isStuck(write)) {
      const reason = storage.get("UnSynced", queuedAs(write))?.responseData ?? ""
      if (!saysWhy(reason)) complain(`doesn't say why it waits: ${reason}`)
      if (hasArrived(write)) complain("has arrived although it was refused")
      continue
    }
    if (kind === "client" && !isReplaced(write, index) && !hasArrived(write)) complain("was undone")
    if (isReplaced(write, index)) continue

    const rows = rowsOf(write)
    const row = record(rows[0])
    if (rows.length !== 1) complain(`is ${rows.length} times at the back office`)
    else if (changes && kind !== "client" && row.time !== body.time)
      complain("was overwritten by an older change")
    else if (file && hasFile(write) && (await contentIn(file(row))) !== contentOf(write))
      complain("lost its file")
    if (kind === "start" && !row.start_time) complain("didn't arrive")
    if (kind === "end" && row.end_time !== body.time) complain("didn't arrive")

    const start = startOf(write)
    if (start && write !== start && !isOrdered(start, write)) complain("came before the start of its visit")
    const before = safe.slice(0, index).filter((other) => other !== start && startOf(other) === start)
    const overtaken = kind === "end" && start && before.find((other) => !isOrdered(other, write))
    if (overtaken) complain(`came before the ${overtaken.kind}`)
    const isOvertaken = (other: Write) => isWaitedFor(other) && acceptedAt(other) > acceptedAt(write)
    if (kind === "payment" && safe.slice(0, index).some(isOvertaken))
      complain("came before an earlier payment")
  }

  // A later change of a reminder includes the earlier ones.
  const isThere = (write: Write) =>
    write.kind === "reminder" ? rowsOf(write).some(({ time }) => time === write.body.time) : isKept(write)
  for (const write of writes.filter(({ word }) => word === "not stored"))
    if (isThere(write))
      mistakes.push(`${write.kind} ${write.body.sync_id} exists, although it was said not to`)

  const expected = [...new Set(safe.filter(isStuck).map(queuedAs))].sort().join()
  const queued = storage.select("UnSynced", ["sync_id"]).map(({ sync_id }) => sync_id)
  if (queued.sort().join() !== expected) mistakes.push(`In the queue: ${queued}, instead of ${expected}`)
  if ([...shown].sort().join() !== expected) mistakes.push(`On the screen: ${shown}, instead of ${expected}`)

  const left = safe.filter((write) => !isStuck(write) && storage.get("UnsyncedMedia", fileId(write)))
  for (const { kind, body } of left)
    mistakes.push(`The file of ${kind} ${body.sync_id} is still on the phone`)
  const waiting = safe.filter(
    (write) => write.kind === "job" && line.refusedFiles.has(contentOf(write)),
  ).length
  if (storedFiles() !== waiting) mistakes.push(`${storedFiles()} kept files, instead of ${waiting}`)
  return mistakes
}

async function contentIn(file: unknown) {
  const address = isMongoId(file) ? text(record(world.tables.media.find(file)).publicUrl) : text(file)
  if (address.includes("/files/")) return (await office.fetch(address.replace(HERE, "http://office"))).text()
  return Buffer.from(address.replace(/^data:[^,]*,/, ""), "base64").toString()
}
