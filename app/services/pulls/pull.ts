import type { Database } from "../../database/engine/types"
import { changesShown } from "../../database/followed"
import { database, written } from "../../database/records"
import { type PullMark, readPullMark, writePullMark } from "../../helpers/pull-marks"
import { reportError } from "../../platform/crash-reporter"
import { isItsOwnFault } from "../../platform/own-answer"
import { isRecent } from "../../utils/recent"
import type { Api } from "../api"
import type { Problem } from "../api/problem"
import { type Follower, followedBy } from "../api/runner"
import type { HttpResult } from "../api/transport/http-client"

/*
 * A pull fetches one kind of record, or those of them that changed since the last time. It is a row:
 *
 *   const isComplete = await pull(api, {
 *     mark: "taxes_last_updated",
 *     fetch: (api, since) => api.getAllSalesTaxes(changedSince(since), authStore.updateUi),
 *     store: (taxes) => new SalesTaxesHelper().createOrUpdateSalesTaxes(taxes),
 *   })
 *
 * A list is stored page by page: `store` takes each page in the form in which the call returns the whole list.
 * For that, `fetch` must use the `api` that it is given. In the data class, `storeReceived` stores the good
 * records even if others are bad.
 *
 * At the end, the mark moves to the time before the first request, by the back office's clock: records that
 * change during the pull come with the next one. After a pull that fails half-way, the mark stays, and the next
 * pull fetches everything again, or the rest if it `isLong`. The mark also stays if it was reset during the pull.
 */
type Good<Answer> = Exclude<Answer, Problem>
type Pull<Answer> = {
  /** Left out if all records are fetched each time. */
  mark?: PullMark
  /** Fetches everything, whatever the mark is. */
  isFull?: boolean
  /** For lists with very many pages: an interrupted pull goes on where it stopped, even after a restart. */
  isLong?: boolean
  /** Fetches only some of the changes, such as those of one day: the mark stays. */
  isNarrowed?: boolean
  /**
   * Checked at the end: whether the phone needs other records by now, such as the stock of another van, or
   * some are missing. Then the mark stays, too.
   */
  isOutdated?: () => boolean
  /** `since` is the mark, or "0" to fetch everything. */
  fetch: (api: Api, since: string) => Promise<Answer>
  store: (records: Good<Answer>) => unknown
  /**
   * For a pull of everything: removes or disables the records that didn't come, in the transaction that moves
   * the mark. `received` are the ids of all records that came, even of those that couldn't be stored.
   *
   *   finish: (db, received) => db.updateAll("Asset", { disabled: true }, "NOT _id IN $0", received)
   */
  finish?: (db: Database, received: readonly string[]) => unknown
}

/** The query of most lists: all records in use, or those changed since the mark, with the disabled ones. */
export const changedSince = (since: string) =>
  since === "0" ? { from_updatedAt: since, disabled: false } : { from_updatedAt: since, exact_time: true }

const lastOf = new Map<PullMark, Promise<unknown>>()

/**
 * Returns whether all records have arrived, once the lists on the screen show them. After a refusal or
 * without a network it returns false, unless the call itself throws.
 */
export const pull = async <Answer>(api: Api, row: Pull<Answer>): Promise<boolean> => {
  try {
    return await inTurn(api, row)
  } finally {
    await changesShown()
  }
}

const inTurn = <Answer>(api: Api, row: Pull<Answer>) => {
  if (!row.mark) return bring(api, row)
  // One after the other: the end of a full pull would delete what another pull is just storing.
  const before = lastOf.get(row.mark)?.catch(() => {})
  const current = Promise.resolve(before).then(() => bring(api, row))
  lastOf.set(row.mark, current)
  return current
}

async function bring<Answer>(
  api: Api,
  { mark, isFull, isLong, isNarrowed, isOutdated, fetch, store, finish }: Pull<Answer>,
): Promise<boolean> {
  const start = Date.now()
  const before = mark && readPullMark(mark)
  const since = before && !isFull ? before : "0"
  const place = mark && isLong ? readPlace(mark, since) : undefined
  const received = [...(place?.received ?? [])]
  let time = place?.time
  let isPaged = false
  let pages = 0

  const follower: Follower = {
    startAt: place?.page,
    onAnswer(response) {
      const { status = 0, data } = response
      time ??= backOfficeTime(response, start)
      // The back office doesn't know the address of that page any more: the next pull begins anew.
      const isUnknown = status < 500 && isItsOwnFault(status, data)
      if (mark && place && pages === 0 && isUnknown) database().delete("PullPlace", mark)
      for (const id of idsIn(data)) received.push(id)
    },
    async takePage(page, address) {
      isPaged = true
      // A page has the form of the whole answer.
      await store(page as Good<Answer>)
      if (!mark || !isLong || !address || ++pages % pagesBetweenPlaces > 0) return
      // Unlike the pages, the place must outlast an empty battery, so this waits for the disk.
      await written((db) =>
        db.save("PullPlace", { mark, since, page: address, time: time ?? start, received }),
      )
    },
  }
  const answer = await fetch(followedBy(api, follower), since)
  if (!isGood(answer)) {
    const { kind, temporary }: Problem = Object(answer)
    // Reported, since the user may not notice that records are missing. A lost network is no error.
    if (!temporary) reportError(`pulling records (${mark ?? "all"})`, new Error(kind))
    return false
  }
  if (!isPaged) await store(answer)
  // Only a part has arrived. The mark stays, so that the next pull fetches everything again.
  if (Object(answer).isComplete === false) return false

  await written((db) => {
    finish?.(db, received)
    if (mark && isLong) db.delete("PullPlace", mark)
    // A new van or sales list resets the mark to "0" during the pull: the records are those of the old one.
    if (mark && !isNarrowed && !isOutdated?.() && readPullMark(mark) === before)
      writePullMark(db, mark, String((time ?? start) - writtenLateMs))
  })
  return true
}

/**
 * The back office sets the time of a change before the change can be read, and the clocks of its servers
 * differ. So the mark is set back by this much, and the next pull repeats the latest changes: one that was
 * missed before the mark would never arrive.
 */
export const writtenLateMs = 120_000

/** The stored place lists the ids of all records so far, which is too much to write after each page. */
const pagesBetweenPlaces = 10
/**
 * Each record that is deleted in the back office moves all later ones forward by one, and some into pages
 * that were already read. After half a day, too many could be missed.
 */
const placeIsFreshMs = 12 * 60 * 60_000

const readPlace = (mark: PullMark, since: string) => {
  const place = database().get("PullPlace", mark)
  return place?.since === since && isRecent(place.time, placeIsFreshMs) ? place : undefined
}

/** When the pull began, by the back office's clock. Undefined if the answer has no date. */
const backOfficeTime = ({ headers }: HttpResult, start: number) => {
  const answered = Date.parse(headers.date ?? "")
  return Number.isNaN(answered) ? undefined : answered - Math.max(0, Date.now() - start)
}

const idsIn = (body: unknown) => {
  const records = Array.isArray(body) ? body : Object(body).data
  return Array.isArray(records) ? records.map((record) => String(Object(record)._id)) : []
}

const isGood = <Answer>(answer: Answer): answer is Good<Answer> => (Object(answer).kind ?? "ok") === "ok"
