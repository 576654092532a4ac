import { items, record, records } from "../../../../back-office/json"
import { objectId } from "../../../../back-office/table"
import type { Tables } from "../../../../back-office/world"
import type { Api } from "../../../services/api"
import { formatRequestToRealm, UnSyncedHelper } from "../../../services/offline/un-synced-helper"
import { UnsyncedMediaHelper } from "../../../services/offline/unsynced-media-helper"

type Row = Record<string, unknown>

/** What every body carries. */
type Essence = { sync_id: string; visit_id?: string; time: number }

/** Something that the representative did. */
export type Write = {
  kind: Kind
  body: Essence
  /** The application said so, or ended in the middle of it with the write on the phone. */
  isSafe: boolean
}
type Kind = "start" | "end" | Activity
export type Activity =
  "note" | "payment" | "form" | "audit" | "invoice" | "photo" | "storeCheck" | "client" | "order" | "reminder"

type Deed = {
  /** Ends when the application takes the write for safe, and fails when it says that it isn't. */
  do(write: Essence, api: Api): Promise<unknown>
  table: keyof Tables
  /** Where the row names the file that belongs to the write, whose content is the sync id. */
  file?(row: Row): unknown
  /** The record that it changes. Of several changes the last one counts. */
  changes?: string
  /** Never sent directly. */
  isQueuedFirst?: true
}

const base64 = (text: string) => Buffer.from(text).toString("base64")
const picture = ({ sync_id }: Essence) => `data:image/png;base64,${base64(sync_id)}`
export const fileId = ({ sync_id }: Essence) => `file-${sync_id}`
const file = (write: Essence) => ({ _id: fileId(write), uri: picture(write), type: "image/png" })

async function queue(body: Essence, path: string, type: string, method?: string) {
  const answer = await new UnSyncedHelper().addUnsyncedRequest(formatRequestToRealm(body, path, type, method))
  if (answer !== true) throw answer
}

const client = objectId("clients", 1)
const order = objectId("workOrders", 1)
const reminder = objectId("reminders", 1)

/** Not every change of a reminder brings a new picture. */
export const hasFile = ({ kind, body }: Write) => kind !== "reminder" || body.time % 2 === 0

/** Kinds of work. Some are sent directly and some are queued first, as the application does it. */
export const deeds: Readonly<Record<Kind, Deed>> = {
  start: { table: "visits", do: (write, api) => api.startVisit({ ...write, start_time: write.time }) },
  end: {
    table: "visits",
    isQueuedFirst: true,
    do: (write) => queue({ ...write, ...{ end_time: write.time } }, "visit", "end_visit"),
  },
  note: { table: "activities", do: (write, api) => api.postNewNote(write) },
  payment: { table: "payments", do: (write, api) => api.submitInvoicePayment(write) },
  form: {
    table: "formResults",
    do: (write, api) => api.submitForm({ ...write, results: [{ type: "photo", value: picture(write) }] }),
    file: ({ results }) => records(results)[0]?.value,
  },
  audit: {
    table: "activities",
    do: (write, api) =>
      api.submitAudit({ ...write, audits: { milk: { inventories: [{ photo: picture(write) }] } } }),
    // The phone keeps them by key, and the queue sends them as a list.
    file: ({ audits }) => records(record(Object.values(audits as object)[0]).inventories)[0]?.photo,
  },
  invoice: {
    table: "invoices",
    do: (write, api) =>
      api.submitInvoice({ ...write, signatureResult: { type: "base64", value: base64(write.sync_id) } }),
    file: ({ signatureResult }) => record(signatureResult).value,
  },
  photo: {
    table: "activities",
    isQueuedFirst: true,
    async do(write) {
      await new UnSyncedHelper().addMediaToUnsynced([file(write)], write.sync_id)
      await queue(
        { ...write, ...{ media: [{ _id: fileId(write), done: false }] } },
        "activity-photo",
        "photo",
      )
    },
    file: ({ media }) => items(media)[0],
  },
  storeCheck: {
    table: "activities",
    isQueuedFirst: true,
    async do(write) {
      const payload = JSON.stringify(file(write))
      const media = { _id: fileId(write), payload, module_media_id: "template", time: write.time }
      if ((await UnsyncedMediaHelper.addMedia(media)) !== true) throw new Error("The file isn't stored")
      const fields = [{ _id: "shelf", type: "Media", value: [{ _id: media._id }] }]
      const entries = [{ results: [{ source_id: "milk", divisions: [{ fields }] }] }]
      await queue({ ...write, ...{ entries } }, "activity-storecheck", "activity-storecheck")
    },
    file: ({ entries }) => {
      const [source] = records(records(entries)[0]?.results)
      const [field] = records(records(source?.divisions)[0]?.fields)
      return items(field?.result)[0]
    },
  },
  client: {
    table: "clients",
    changes: client,
    do: (write) => queue(write, `client/${client}`, "update-client", "put"),
  },
  order: {
    table: "workOrders",
    changes: order,
    do: (write, api) => api.updateWorkOrder(order, write),
  },
  reminder: {
    table: "reminders",
    changes: reminder,
    async do(write) {
      const files = hasFile({ kind: "reminder", body: write, isSafe: false }) ? [file(write)] : []
      await new UnSyncedHelper().addMediaToUnsynced(files, reminder)
      const cover_photo = files.map(({ _id }) => ({ _id, done: false }))
      // A reminder is always changed under the sync id with which it was made.
      const body = { ...write, sync_id: reminder, isUpdate: true, cover_photo }
      await queue(body, `reminders/${reminder}`, "reminders")
    },
    file: ({ cover_photo }) => items(cover_photo)[0],
  },
}
export const activities = Object.keys(deeds).filter(
  (kind) => kind !== "start" && kind !== "end",
) as Activity[]
