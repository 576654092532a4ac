import { database } from "../../database/records"
import { isRefusal } from "../../platform/own-answer"
import { reasonIn } from "../api/problem"
import type { QueuedRequest } from "./queue-storage"

/** Says why a write can't go now. It stays in the queue, and nothing is wrong with the queue. */
export class HeldBack extends Error {
  constructor(
    reason: string,
    /** "order": another write has to arrive before. "network": nobody could be reached. */
    readonly cause?: "order" | "network",
  ) {
    super(reason)
  }
}

type Tried = { readonly responseData?: string | null }

/** What became of the last attempt to send a write. */
const lastAttempt = ({ responseData }: Tried) => JSON.parse(responseData || "{}")

/** How often a write fails by what may be its own fault, until nobody waits for it any more. */
const patience = 10

/** Whether a write has to be taken for one that never arrives. It is tried again all the same, but holds up nobody. */
export function isGivenUp(write: Tried, most = patience) {
  const { status = 0, data, tries = 0 } = lastAttempt(write)
  return isRefusal(status, data) || tries >= most
}

/**
 * Whether payments needn't wait for a write any longer: a number that comes twice is the lesser evil than payments that don't
 * arrive. Where only payments wait, no other write could show that this one alone doesn't get through.
 */
function holdsUpNoPayment(write: Tried) {
  const { attempts = 0 } = lastAttempt(write)
  return isGivenUp(write, 3) || attempts >= patience
}

/** Whether something waits, and whether any of it may still arrive by itself. */
export function whatWaits() {
  const waiting = database().select("UnSynced", ["responseData"]).toArray()
  return waiting.length === 0 ? undefined : waiting.every((write) => isGivenUp(write)) ? "refused" : "hopeful"
}

const isNo = ({ status = 0, data }: { status?: number; data?: unknown }) => isRefusal(status, data)

/**
 * The result of an attempt as the queue keeps it, with how often there was one before. A refusal stands until the back
 * office says otherwise: that nobody could be reached since makes no money paid.
 */
export const withTries = (write: Tried, result: object, isItsFault: boolean, isAttempt = false) => {
  const { tries = 0, attempts = 0, ...before } = lastAttempt(write)
  const last = isNo(before) && !isNo(result) ? before : result
  return JSON.stringify({
    ...last,
    tries: tries + Number(isItsFault),
    // No further than anybody asks: each change writes the whole record.
    attempts: Math.min(attempts + Number(isAttempt), patience),
  })
}

/** The back office's own words against a write, where it doesn't want it. */
export function refusalOf(write: Tried) {
  const { status = 0, data } = lastAttempt(write)
  return isRefusal(status, data) ? (reasonIn(data) ?? `${status}`) : undefined
}

/**
 * Whether a write changes a record that the back office has: its address ends with the record's id. Comments are posted,
 * and change nothing.
 */
const isChange = ({ method, url }: QueuedRequest) => method !== "post" && /\/[\da-f]{24}$/i.test(url ?? "")

/** The waiting writes that change the same record, in the order in which they were made, whatever the clock said. */
const changesOfSame = ({ url }: QueuedRequest) =>
  database()
    .select("UnSynced", ["sync_id", "responseData"], 'url == $0 AND method != "post"', url ?? "")
    .toArray()

/** The writes of a list that were made before another one. */
const before = <Write extends { sync_id: string }>(list: readonly Write[], { sync_id }: QueuedRequest) => {
  const place = list.findIndex((write) => write.sync_id === sync_id)
  return place < 0 ? list : list.slice(0, place)
}

/**
 * What must arrive before a write, oldest first: the start of its visit, before the end of one all that was done in it,
 * and earlier changes of the same record. All others may overtake each other, so that one that can't go doesn't hold up
 * the day's work.
 */
export function mustArriveBefore(request: QueuedRequest) {
  const { type, payload } = request
  const visitId = type === "start_visit" ? undefined : JSON.parse(payload || "{}").visit_id
  const ofVisit = `${type === "end_visit" ? "" : 'type == "start_visit" AND '}payload CONTAINS $0`
  const inVisit = visitId
    ? database().select("UnSynced", ["sync_id", "responseData"], ofVisit, String(visitId)).toArray()
    : []
  const earlier = [
    ...before(inVisit, request),
    ...(isChange(request) ? before(changesOfSame(request), request) : []),
  ]
  return earlier.filter((write) => !isGivenUp(write)).map(({ sync_id }) => sync_id)
}

const paidAtOnce = '"payment":{'

/**
 * The back office numbers the payment of a cash invoice itself: with the next number after those that it knows. The phone
 * counts on that for the payments that come after it. So they had better arrive in the order in which they were made.
 */
export function betterBefore(request: QueuedRequest) {
  const { type, payload } = request
  if (type !== "payments" && !(type === "fullinvoices" && payload?.includes(paidAtOnce))) return []
  const counted = 'type == "payments" OR (type == "fullinvoices" AND payload CONTAINS $0)'
  const waiting = database().select("UnSynced", ["sync_id", "responseData"], counted, paidAtOnce).toArray()
  return before(waiting, request)
    .filter((write) => !isGivenUp(write, 3))
    .map(({ sync_id }) => sync_id)
}

/** Whether a payment has to stay for earlier ones. One whose visit can't begin holds up no others either. */
export const waitsForPayments = (request: QueuedRequest) =>
  betterBefore(request).some((syncId) => {
    const earlier = database().get("UnSynced", syncId)
    const needed = earlier ? [syncId, ...mustArriveBefore(earlier)] : []
    return !needed.some((id) => holdsUpNoPayment(database().get("UnSynced", id) ?? {}))
  })

/**
 * Whether a change that was refused makes way for a later one of the same record, which may still arrive or does so right
 * now. Were it accepted after the later one after all, it would undo that.
 */
export function makesWay(request: QueuedRequest, isUnderWay: (syncId: string) => boolean) {
  if (!isChange(request) || !isGivenUp(request)) return false
  const changes = changesOfSame(request)
  const later = changes.slice(changes.findIndex(({ sync_id }) => sync_id === request.sync_id) + 1)
  return later.some((write) => !isGivenUp(write) || isUnderWay(write.sync_id))
}

/** The changes that are done for once this one has arrived. */
export const replacedBy = (request: QueuedRequest) =>
  isChange(request) ? before(changesOfSame(request), request).map(({ sync_id }) => sync_id) : []
