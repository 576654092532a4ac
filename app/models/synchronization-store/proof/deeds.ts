import { items, record, records } from "../../../../back-office/json"
import { objectId } from "../../../../back-office/table"
import type { Tables } from "../../../../back-office/world"
import { written } from "../../../database/records"
import { saveVisit, VisitHelper } from "../../../helpers/visit-helper"
import { enqueue } from "../../../services/offline/queue-storage"
import type { WriteType } from "../../../services/offline/request-types"
import { formatRequestToRealm, UnSyncedHelper } from "../../../services/offline/un-synced-helper"
import { UnsyncedMediaHelper } from "../../../services/offline/unsynced-media-helper"
import { keepFile } from "../../../utils/kept-files"
import type { RootStore } from "../../root-store/root-store"
import { askWhatIsReplaced, recordInPlaceOf } from "../../sales-payment-store/replacement"
import { recordActivity } from "../../visit-store/record-activity"
import type { Run } from "./phone"

type Row = Record<string, unknown>

/** The fields that every body has. */
type Essence = { sync_id: string; visit_id?: string; time: number; job_id?: string }

/** Something that the representative did. */
export type Write = {
  kind: Kind
  body: Essence
  /**
   * What the application answered: the write is stored, or there is no such write. Undefined if it ended in the middle:
   * then either is possible.
   */
  word?: "safe" | "not stored"
}
type Kind = "start" | "end" | Activity
export type Activity =
  | "note"
  | "payment"
  | "form"
  | "audit"
  | "invoice"
  | "photo"
  | "shared"
  | "job"
  | "storeCheck"
  | "client"
  | "order"
  | "reminder"

type Deed = {
  /** Fails when the application says that nothing was stored. A call of the back office fails for other reasons too. */
  do(write: Essence, run: Run): Promise<unknown>
  isCall?: true
  table: keyof Tables
  /** Where the row names the file that belongs to the write. */
  file?(row: Row): unknown
  /** The file goes to the media storage. Without it, the write can't be sent. */
  needsFile?: true
  /** The record that it changes. */
  changes?: string
}

const base64 = (text: string) => Buffer.from(text).toString("base64")
const picture = (content: string) => `data:image/png;base64,${base64(content)}`
const firstMedia = ({ media }: Row) => items(media)[0]

/** All "shared" photos of a visit have the same content. */
export const contentOf = ({ kind, body }: Write) =>
  kind === "shared" ? `shared-${body.visit_id}` : body.sync_id
export const fileId = (write: Write) => `file-${contentOf(write)}`
const file = (write: Write) => ({ _id: fileId(write), uri: picture(contentOf(write)), type: "image/png" })

async function queue(body: Essence, path: string, type: WriteType, method?: string) {
  const answer = await new UnSyncedHelper().addUnsyncedRequest(formatRequestToRealm(body, path, type, method))
  if (answer !== true) throw answer
}

const photo = (kind: "photo" | "shared"): Deed => ({
  table: "activities",
  async do(write) {
    const files = [file({ kind, body: write })]
    const body = { ...write, media: files.map(({ _id }) => ({ _id, done: false })) }
    await written((db) => enqueue(db, formatRequestToRealm(body, "activity-photo", "photo"), files))
  },
  file: firstMedia,
  needsFile: true,
})

export const client = objectId("clients", 1)
const order = objectId("workOrders", 1)
const reminder = objectId("reminders", 1)
export const jobs = Array.from({ length: 30 }, (_, index) => `job-${index}`)

/** Not every change of a reminder brings a new picture. */
export const hasFile = ({ kind, body }: Write) => kind !== "reminder" || body.time % 2 === 0

/** Kinds of work. Some are sent by a call and some are queued, as the application does it. */
export const deeds: Readonly<Record<Kind, Deed>> = {
  start: {
    table: "visits",
    do: (write) =>
      written((db) => {
        enqueue(db, formatRequestToRealm({ ...write, ...{ start_time: write.time } }, "visit", "start_visit"))
        const visit_jobs_categories = [
          { _id: "jobs", name: "Jobs", jobs: jobs.map((_id) => ({ _id, done: false })) },
        ]
        saveVisit(
          db,
          { visit_id: write.visit_id, visit_client: { client_id: client }, visit_jobs_categories },
          "START",
        )
      }),
  },
  end: {
    table: "visits",
    async do(write) {
      await queue({ ...write, ...{ end_time: write.time } }, "visit", "end_visit")
      await new VisitHelper().forgetCurrentVisit(write.visit_id)
    },
  },
  note: { table: "activities", isCall: true, do: (write, { api }) => api.postNewNote(write) },
  payment: {
    table: "payments",
    /** Can replace a refused payment. */
    async do(write) {
      let questions = 0
      const replaced = await askWhatIsReplaced("payments", () => questions++ === 0)
      if (!replaced) throw new Error("The question was closed")
      const { isNew } = await recordInPlaceOf("payments", replaced, (_db, syncId) => {
        // From now on both are one payment.
        if (replaced.length > 0) write.sync_id = syncId
        return formatRequestToRealm(write, "payments", "payments")
      })
      if (!isNew) throw new Error("The earlier payment has just been accepted")
    },
  },
  form: {
    table: "formResults",
    isCall: true,
    do: (write, { api }) =>
      api.submitForm({ ...write, results: [{ type: "photo", value: picture(write.sync_id) }] }),
    file: ({ results }) => records(results)[0]?.value,
  },
  audit: {
    table: "activities",
    isCall: true,
    do: (write, { api }) =>
      api.submitAudit({ ...write, audits: { milk: { inventories: [{ photo: picture(write.sync_id) }] } } }),
    // The phone keeps them by key, and the queue sends them as a list.
    file: ({ audits }) => records(record(Object.values(audits as object)[0]).inventories)[0]?.photo,
  },
  invoice: {
    table: "invoices",
    isCall: true,
    do: (write, { api }) =>
      api.submitInvoice({ ...write, signatureResult: { type: "base64", value: base64(write.sync_id) } }),
    file: ({ signatureResult }) => record(signatureResult).value,
  },
  photo: photo("photo"),
  shared: photo("shared"),
  job: {
    table: "activities",
    async do(write) {
      const uri = await keepFile(base64(write.sync_id), "png")
      const files = [{ _id: fileId({ kind: "job", body: write }), uri, type: "image/png" }]
      const media = files.map(({ _id }) => ({ _id, done: false }))
      const stores = { visitStore: { updateVisitData: async () => {} } } as object as RootStore
      const body = { ...write, visit_id: write.visit_id ?? "", job: true, job_category_id: "jobs", media }
      await recordActivity(stores, { type: "photo", path: "activity-photo", body, files })
    },
    file: firstMedia,
    needsFile: true,
  },
  storeCheck: {
    table: "activities",
    async do(write) {
      const taken = file({ kind: "storeCheck", body: write })
      const media = {
        ...taken,
        payload: JSON.stringify(taken),
        module_media_id: "template",
        time: write.time,
      }
      const { uri: _uri, type: _type, ...stored } = media
      if ((await UnsyncedMediaHelper.addMedia(stored)) !== true) throw new Error("The file isn't stored")
      const fields = [{ _id: "shelf", type: "Media", value: [{ _id: media._id }] }]
      const entries = [{ results: [{ source_id: "milk", divisions: [{ fields }] }] }]
      await queue({ ...write, ...{ entries } }, "activity-storecheck", "activity-storecheck")
    },
    file: ({ entries }) => {
      const [source] = records(records(entries)[0]?.results)
      const [field] = records(records(source?.divisions)[0]?.fields)
      return items(field?.result)[0]
    },
    needsFile: true,
  },
  client: {
    table: "clients",
    changes: client,
    // Through the real form: an edit must not undo an earlier change that is still being sent.
    async do(write, run) {
      const clientStore = run.clientForm()
      await clientStore.setupUpdateMode()
      clientStore.updateClientDataByKey("comment", `${clientStore.client.comment} ${write.sync_id}`)
      if ((await clientStore.updateClient()) !== true) throw new Error("The back office doesn't want it")
    },
  },
  order: {
    table: "workOrders",
    changes: order,
    isCall: true,
    do: (write, { api }) => api.updateWorkOrder(order, write),
  },
  reminder: {
    table: "reminders",
    changes: reminder,
    async do(write) {
      const change: Write = { kind: "reminder", body: write }
      const files = hasFile(change) ? [file(change)] : []
      const cover_photo = files.map(({ _id }) => ({ _id, done: false }))
      // A reminder is always changed under the sync id with which it was made.
      const body = { ...write, sync_id: reminder, isUpdate: true, cover_photo }
      await written((db) =>
        enqueue(db, formatRequestToRealm(body, `reminders/${reminder}`, "reminders"), files),
      )
    },
    file: ({ cover_photo }) => items(cover_photo)[0],
    needsFile: true,
  },
}
export const activities = Object.keys(deeds).filter(
  (kind) => kind !== "start" && kind !== "end",
) as Activity[]
