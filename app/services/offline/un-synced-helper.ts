import { database } from "../../database/records"
import { ReminderHelper } from "../../helpers/reminder-helper"
import { reportError } from "../../platform/crash-reporter"
import { Reminder } from "../api/models/forms"
import { ApiTransport } from "../api/transport/api-transport"
import { storableResult } from "../api/transport/http-client"
import type { Body } from "./local-files"
import { syncMediaStorage } from "./media-storage-requests"
import { HeldBack, mustWait, replaceRefused } from "./order"
import { isAccepted, isLent, type ListedRequest, noteTurn, QueueStorage } from "./queue-storage"
import { requestTypes } from "./request-types"
import { uploadFiles } from "./uploads"

export { formatRequestToRealm, type ListedRequest, type QueuedRequest } from "./queue-storage"

/** What the phone shows of them comes from the back office, which has just learnt something new. */
const readAnew = ["reminders", "create-client", "update-client"]

/** What became of a request in its turn. One is held up by another that must arrive before. */
type Outcome = "accepted" | "held up" | "not sent"

/** Those that are being sent. Whoever else wants to send one of them waits for the same answer. */
const underWay = new Map<string, Promise<Outcome>>()

type OnItem = (syncId: string, isSyncing: boolean) => void
type OnSuccess = (type: string) => Promise<unknown>

/** The queue of unsent writes and its replay. Holds no state: make one where you need it. */
export class UnSyncedHelper extends QueueStorage {
  readonly syncMediaStorage = syncMediaStorage

  /**
   * Sends what waits, oldest first and one after the other. What can't go now stays, with the reason, and those behind
   * it go on. The caller sees to it that only one replay runs at a time.
   */
  async syncUnSyncedRequests(
    /** Told how many requests have had their turn. */
    onProgress: (handled: number) => void,
    /** Told when a request's turn begins and ends. */
    onItem: OnItem,
    /** Told of an accepted request whose records have to be read anew. */
    onSuccess: OnSuccess,
  ) {
    onProgress(0)
    const requests = await this.getAllUnSyncedRequests()
    if (requests instanceof Error) return reportError("error in syncUnSyncedRequests", requests)

    /** Answers those that are held up by others. */
    const takeTurns = async (turns: readonly ListedRequest[], tell = (_handled: number) => {}) => {
      const unstarted = new Set<unknown>()
      const heldUp: ListedRequest[] = []
      for (const [index, request] of turns.entries()) {
        const outcome = await this.takeTurn(request.sync_id, onItem, onSuccess, unstarted)
        if (outcome === "held up") heldUp.push(request)
        tell(index + 1)
        onItem(request.sync_id, false)
      }
      return heldUp
    }

    let heldUp = await takeTurns(requests, onProgress)
    // They get another turn as long as that helps: what they waited for may be gone by then.
    for (let before = requests.length; heldUp.length < before; ) {
      before = heldUp.length
      heldUp = await takeTurns(heldUp)
    }
  }

  /** Gives one request its turn, whatever else is being sent. */
  takeTurn(syncId: string, onItem: OnItem, onSuccess: OnSuccess, unstarted = new Set<unknown>()) {
    const turn = async (): Promise<Outcome> => {
      onItem(syncId, true)
      try {
        const [listed] = database().select("UnSynced", ["type"], "sync_id == $0", syncId)
        const outcome = await this.sendWaiting(syncId, unstarted)
        if (outcome !== "held up") noteTurn(syncId, outcome === "accepted")
        if (outcome === "accepted" && listed && readAnew.includes(listed.type)) await onSuccess(listed.type)
        return outcome
      } catch (error) {
        reportError("error in syncUnSyncedRequests", error)
        return "not sent"
      }
    }
    const running = underWay.get(syncId) ?? turn().finally(() => underWay.delete(syncId))
    underWay.set(syncId, running)
    return running
  }

  private async sendWaiting(syncId: string, unstarted: Set<unknown>): Promise<Outcome> {
    const request = database().get("UnSynced", syncId)
    const kind = requestTypes[request?.type ?? ""]
    // Another turn may have sent it since somebody decided on this one.
    if (!request && isAccepted(syncId)) return "accepted"
    if (!request || !kind || isLent(syncId)) return "not sent"
    try {
      await replaceRefused(request)
      const reason = mustWait(request, JSON.parse(request.payload).visit_id, unstarted)
      if (reason) throw reason
      if (kind.files) await uploadFiles(syncId, kind.files)

      // With the files' new names, and with whatever else was changed during the upload.
      const { url, payload } = database().get("UnSynced", syncId) ?? request
      const body: Body = JSON.parse(payload)
      const verb = kind.verb instanceof Function ? kind.verb(body) : kind.verb
      const result = await ApiTransport.queueApi[verb](url, kind.toSend?.(body) ?? body)
      if (!result.ok) {
        await this.updateUnsyncedRequestData(syncId, { responseData: storableResult(result) })
        return "not sent"
      }
      if (request.type === "reminders" && verb === "post") await readReminders(url)
      const isGone = await this.removeAccepted(syncId, payload)
      return isGone === false ? this.sendWaiting(syncId, unstarted) : "accepted"
    } catch (error) {
      const isHeldBack = error instanceof HeldBack
      if (!isHeldBack) reportError(`error in sending "${request.type}"`, error)
      const message = error instanceof Error ? error.message : String(error)
      const responseData = JSON.stringify({ ok: false, problem: "NOT_SENT", message })
      // The body is stored in the same record: writing the same again would cost megabytes.
      if (responseData !== request.responseData)
        await this.updateUnsyncedRequestData(syncId, { responseData })
      return isHeldBack && error.isHeldUp ? "held up" : "not sent"
    }
  }
}

/** A new reminder is shown once the back office has given it its id. The reminder itself has arrived in any case. */
async function readReminders(url: string) {
  try {
    const { ok, data } = await ApiTransport.queueApi.get(url, { populatedKeys: ["cover_photo"] })
    const reminders = ok && (data as { data?: object[] }).data
    if (reminders)
      await ReminderHelper.createOrUpdateReminder(reminders.map((reminder) => Reminder.from(reminder)))
  } catch (error) {
    reportError("reading the reminders after a new one", error)
  }
}
