import { database, written } from "../../database/records"
import { messageOf } from "../api/problem"
import type { QueuedRequest } from "./queue-storage"

/** Says why a write can't go now. It stays in the queue, and nothing is wrong with the queue. */
export class HeldBack extends Error {
  constructor(
    reason: string,
    /** By another write, which has to arrive before. */
    readonly isHeldUp = false,
  ) {
    super(reason)
  }
}

/** Says anew how a record should be, which the server id at the end of the address names. A comment only adds to it. */
const isChange = ({ method, url = "" }: QueuedRequest) => method !== "post" && /\/[\da-f]{24}$/i.test(url)

/** Whether others may have to wait for this write. */
export const isWaitedFor = (request: QueuedRequest) => request.type === "start_visit" || isChange(request)

/** The waiting changes of the same record that were made before, whatever the phone's clock said at the time. */
function earlierChanges(request: QueuedRequest) {
  if (!isChange(request)) return []
  const ofRecord = 'url == $0 AND method != "post"'
  const changes = database()
    .select("UnSynced", ["sync_id", "responseData"], ofRecord, request.url ?? "")
    .toArray()
  const place = changes.findIndex(({ sync_id }) => sync_id === request.sync_id)
  return place < 0 ? changes : changes.slice(0, place)
}

/** Whether the back office has seen a change and doesn't want it. What passes by itself is no refusal. */
function isRefused({ responseData }: { responseData: string | null }) {
  const { status = 0 } = JSON.parse(responseData || "{}")
  return status >= 400 && status < 500 && ![401, 408, 429].includes(status)
}

/** The back office's own words against a write, where it doesn't want it. */
export function refusalOf(request: { responseData: string | null }) {
  if (!isRefused(request)) return undefined
  const { data, status } = JSON.parse(request.responseData || "{}")
  return messageOf(data) ?? `${status}`
}

/**
 * A change that was refused may never be taken, so it makes way for the next one of the same record. Sent once more after
 * that, it would undo it.
 */
export async function replaceRefused(request: QueuedRequest) {
  const earlier = earlierChanges(request)
  if (earlier.length === 0 || !earlier.every(isRefused)) return
  const refused = earlier.map(({ sync_id }) => sync_id)
  await written((db) => {
    db.deleteAll("UnSynced", "sync_id IN $0", refused)
    db.deleteAll("UnsyncedMedia", "module_media_id IN $0", refused)
  })
}

/**
 * Whether a write must wait: for the start of its visit, or for an earlier change of the same record. All others may
 * overtake each other, so that one that can't go doesn't hold up the day's work.
 */
export function mustWait(
  request: QueuedRequest,
  visitId: unknown,
  /** Visits whose work has been held up: when the start arrives meanwhile, nothing of them overtakes the rest. */
  unstarted = new Set<unknown>(),
) {
  if (visitId && request.type !== "start_visit") {
    const isStart = 'type == "start_visit" AND payload CONTAINS $0'
    const starts = () => database().select("UnSynced", ["sync_id"], isStart, String(visitId))
    if (unstarted.has(visitId) || starts().length > 0) {
      unstarted.add(visitId)
      return new HeldBack("Waits for the start of its visit", true)
    }
  }
  const isBehind = earlierChanges(request).length > 0
  return isBehind ? new HeldBack("Waits for an earlier change of the same record", true) : undefined
}
