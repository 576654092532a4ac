import { objectId } from "../../../../back-office/table"
import type { Tables } from "../../../../back-office/world"
import type { Api } from "../../../services/api"
import { formatRequestToRealm, UnSyncedHelper } from "../../../services/offline/un-synced-helper"
import { generateUUID } from "../../../utils/ids"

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
type Kind = "start" | "end" | "note" | "payment" | "form" | "invoice" | "photo" | "client" | "reminder"

type Deed = {
  /** Ends when the application takes the write for safe, and fails when it says that it isn't. */
  do(write: Essence, api: Api): Promise<unknown>
  table: keyof Tables
  /** Where the row names the file that belongs to the write, whose content is the sync id. */
  file?(row: Row): unknown
  /** The record that it changes. Of several changes the last one counts. */
  changes?: string
}

const base64 = (text: string) => Buffer.from(text).toString("base64")
const picture = ({ sync_id }: Essence) => `data:image/png;base64,${base64(sync_id)}`

async function queue(body: Essence, path: string, type: string, method?: string) {
  const answer = await new UnSyncedHelper().addUnsyncedRequest(formatRequestToRealm(body, path, type, method))
  if (answer !== true) throw answer
}

const client = objectId("clients", 1)
const reminder = objectId("reminders", 1)

/** Kinds of work. Some are sent directly and some are queued first, as the application does it. */
export const deeds: Readonly<Record<Kind, Deed>> = {
  start: { table: "visits", do: (write, api) => api.startVisit({ ...write, start_time: write.time }) },
  end: {
    table: "visits",
    do: (write) => queue({ ...write, ...{ end_time: write.time } }, "visit", "end_visit"),
  },
  note: { table: "activities", do: (write, api) => api.postNewNote(write) },
  payment: { table: "payments", do: (write, api) => api.submitInvoicePayment(write) },
  form: {
    table: "formResults",
    do: (write, api) => api.submitForm({ ...write, results: [{ type: "photo", value: picture(write) }] }),
    file: ({ results }) => (results as [Row])[0].value,
  },
  invoice: {
    table: "invoices",
    do: (write, api) =>
      api.submitInvoice({ ...write, signatureResult: { type: "base64", value: base64(write.sync_id) } }),
    file: ({ signatureResult }) => (signatureResult as Row).value,
  },
  photo: {
    table: "activities",
    async do(write) {
      const file = { _id: generateUUID(), uri: picture(write), type: "image/png" }
      await new UnSyncedHelper().addMediaToUnsynced([file], write.sync_id)
      await queue({ ...write, ...{ media: [{ _id: file._id, done: false }] } }, "activity-photo", "photo")
    },
    file: ({ media }) => (media as [string])[0],
  },
  client: {
    table: "clients",
    changes: client,
    do: (write) => queue(write, `client/${client}`, "update-client", "put"),
  },
  reminder: {
    table: "reminders",
    changes: reminder,
    do: (write) =>
      // A reminder is always changed under the sync id with which it was made.
      queue(
        { ...write, sync_id: reminder, ...{ isUpdate: true, cover_photo: [] } },
        `reminders/${reminder}`,
        "reminders",
      ),
  },
}
