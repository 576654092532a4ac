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

/**
 * Whether a write must wait: for the start of its visit, or for an earlier change of the same record. All others may
 * overtake each other, so that one that can't go doesn't hold up the day's work.
 */
export function mustWait({ sync_id, type, url = "", time = 0 }: QueuedRequest, visitId: unknown) {
  const isWaiting = (query: string, value: string, ...more: number[]) =>
    database().select("UnSynced", ["sync_id"], `${query} AND sync_id != $0`, sync_id, value, ...more).length >
    0

  if (visitId && type !== "start_visit") {
    const isUnstarted = isWaiting('type == "start_visit" AND payload CONTAINS $1', String(visitId))
    if (isUnstarted) return new HeldBack("Waits for the start of its visit", true)
  }
  if (isOfOneRecord(url)) {
    const isBehind = isWaiting("url == $1 AND time < $2", url, time)
    if (isBehind) return new HeldBack("Waits for an earlier change of the same record", true)
  }
  return undefined
}
