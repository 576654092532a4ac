import { database } from "../../database/records"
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

/** An address that ends with a server id names one record: what is sent there changes it. */
const isOfOneRecord = (url: string) => /\/[\da-f]{24}$/i.test(url)

/** Whether others may have to wait for this write. */
export const isWaitedFor = ({ type, url = "" }: QueuedRequest) => type === "start_visit" || isOfOneRecord(url)

type Change = { readonly sync_id: string; readonly responseData: string | null }

/** The waiting changes of the same record that were made before, whatever the phone's clock said at the time. */
export function earlierChanges({ sync_id, url = "" }: QueuedRequest): Change[] {
  if (!isOfOneRecord(url)) return []
  const changes = database().select("UnSynced", ["sync_id", "responseData"], "url == $0", url).toArray()
  const place = changes.findIndex((change) => change.sync_id === sync_id)
  return place < 0 ? changes : changes.slice(0, place)
}

/** Whether the back office has seen a change and doesn't want it. What passes by itself is no refusal. */
export function isRefused({ responseData }: Change) {
  const { status = 0 } = JSON.parse(responseData || "{}")
  return status >= 400 && status < 500 && ![401, 408, 429].includes(status)
}

/**
 * Whether a write must wait: for the start of its visit, or for an earlier change of the same record. All others may
 * overtake each other, so that one that can't go doesn't hold up the day's work.
 */
export function mustWait(request: QueuedRequest, visitId: unknown, earlier = earlierChanges(request)) {
  if (visitId && request.type !== "start_visit") {
    const isStart = 'type == "start_visit" AND payload CONTAINS $0'
    const isUnstarted = database().select("UnSynced", ["sync_id"], isStart, String(visitId)).length > 0
    if (isUnstarted) return new HeldBack("Waits for the start of its visit", true)
  }
  return earlier.length ? new HeldBack("Waits for an earlier change of the same record", true) : undefined
}
