import type { Database } from "../../database/engine/types"
import { isMongoId } from "../../utils/ids"
import {
  type Body,
  inAudit,
  inAvailability,
  inCustomFields,
  inForm,
  inInvoice,
  inLists,
  inStoreCheck,
  isObject,
  objectsIn,
  type Place,
  storeCheckSources,
} from "./local-files"
import { HeldBack } from "./order"

type Verb = "post" | "put" | "patch"
type RequestType = {
  verb: Verb | ((body: Body) => Verb)
  /** Where a body holds files that must be uploaded first. */
  files?: (body: Body) => Place[]
  /** The body as the back office takes it, once its files are uploaded. Throws if it can't be sent yet. */
  toSend?: (body: Body) => Body
  /** Updates the phone's own records, in the transaction that removes the accepted write from the queue. */
  arrived?: (db: Database, body: Body, url: string) => void
}

/** The server ids of files. Throws while one of them is still on the phone. */
function uploaded(files: unknown) {
  const ids = Object.values(files ?? []).flatMap((file) =>
    file === null ? [] : [isObject(file) ? file._id : file],
  )
  if (!ids.every(isMongoId)) throw new HeldBack("Not all of its files are uploaded")
  return ids
}

/** For bodies with lists of files. With `areNeeded`, a body without any file stays in the queue. */
const fileLists = (names: readonly string[], areNeeded: boolean) => ({
  files: inLists(names),
  toSend(body: Body) {
    const lists = names.map((name) => [name, uploaded(body[name])] as const)
    const isEmpty = lists.every(([, files]) => files.length === 0)
    if (areNeeded && isEmpty) throw new HeldBack("It has no files")
    const sent = lists.map(([name, files]) => [name, files.length || areNeeded ? files : null])
    return { ...body, ...Object.fromEntries(sent) }
  },
})
const withPhotos = (body: Body) => ({ ...body, photos: body.photos ?? [] })
const withFiles = { verb: "post", ...fileLists(["media"], false) } as const

/** How the queue sends each type of request. */
const types = {
  start_visit: { verb: "post" },
  end_visit: { verb: "put" },
  note: { verb: "post" },
  form: { verb: "post", files: inForm },
  before_after: { verb: "post", ...fileLists(["start_media", "end_media"], true) },
  photo: { verb: "post", ...fileLists(["media"], true) },
  audit: { verb: "post", files: inAudit, toSend: listedAudits },
  availability: { verb: "post", files: inAvailability, toSend: withPhotos },
  checkout: { verb: "patch" },
  secondary: { verb: "patch" },
  self_share: { verb: "patch" },
  feedback: { verb: "post" },
  "activity-item-status": { verb: "post" },
  "activity-storecheck": { verb: "post", files: inStoreCheck, toSend: flatStoreCheck },

  proforma: withFiles,
  fullinvoices: { verb: "post", files: inInvoice },
  payments: { verb: "post" },

  "workorder-request": withFiles,
  "create-workorder": { ...withFiles, arrived: approveRequest },
  "update-workorder": { verb: "put", arrived: takeStatus },
  asset: withFiles,
  "asset-unit": withFiles,
  "comments-thread": { verb: "post", files: inLists(["media"]), toSend: withoutFile },

  "create-client": { verb: "post", files: inCustomFields },
  "update-client": { verb: "put", files: inCustomFields },
  reminders: {
    verb: ({ isUpdate }) => (isUpdate === true ? "put" : "post"),
    files: inLists(["cover_photo"]),
    toSend: withCoverPhoto,
  },
  "events-log": { verb: "post" },
} satisfies Record<string, RequestType>

export type WriteType = keyof typeof types
/** A write of another version, with a type that isn't listed here, stays in the queue. */
export const requestTypes: Readonly<Partial<Record<string, RequestType>>> = types

/** A work order that an admin creates from a request approves the request. */
function approveRequest(db: Database, { workorder_request: request }: Body) {
  if (request) db.updateAll("WorkRequest", { status: "approved" }, "_id = $0", `${request}`)
}

/**
 * The statuses that the back office has accepted from this phone, and when. Its answer to an earlier request
 * may still have the old status.
 */
export const takenStatuses = new Map<string, { readonly status: string; readonly time: number }>()

/** The address ends with the kind of the record and its id. */
function takeStatus(db: Database, { status }: Body, url: string) {
  const [kind, _id = ""] = url.split("/").slice(-2)
  const schemaName = kind === "workorder-request" ? "WorkRequest" : "WorkOrder"
  db.updateAll(schemaName, { status: `${status}` }, "_id = $0", _id)
  takenStatuses.set(_id, { status: `${status}`, time: Date.now() })
}

/** A stored comment also holds its picture as the camera returned it. The back office only wants the id. */
function withoutFile({ file: _file, media, ...comment }: Body) {
  return media ? { ...comment, media: uploaded(media) } : comment
}

/**
 * For the back office, null leaves a reminder's picture as it is, and an empty list deletes it. The list is
 * only sent empty if the user deleted the picture (`isPhotoDeleted`).
 */
function withCoverPhoto({ isPhotoDeleted, ...reminder }: Body) {
  const files = uploaded(reminder.cover_photo)
  return { ...reminder, cover_photo: files.length || isPhotoDeleted ? files : null }
}

/** The phone keeps audits and their inventories by key; the back office wants lists. */
function listedAudits(body: Body) {
  const audits = objectsIn(body.audits)
  if (!audits.every(({ inventories }) => inventories)) return body
  return { ...body, audits: audits.map((audit) => ({ ...audit, inventories: objectsIn(audit.inventories) })) }
}

/** The phone keeps a store check as it was filled in. The back office also wants flat lists of answers. */
function flatStoreCheck(body: Body) {
  const results = storeCheckSources(body).map(({ source_id, source_name, divisions }) => ({
    source_id,
    source_name,
    divisions: objectsIn(divisions).map(({ fields }) => ({ fields: objectsIn(fields).map(answeredField) })),
  }))
  const entries = Object.values(body.entries ?? []).map((entry, index) =>
    index ? entry : { ...entry, results },
  )
  return { ...body, entries }
}

function answeredField(field: Body) {
  const { _id, type, value } = field
  const answered = { ...field, field_id: _id }
  if (type === "Media") {
    const result = uploaded(value)
    return value ? { ...answered, value: result, result } : { ...answered, result }
  }
  const isNo = type === "Boolean" && [false, 0, "0", ""].some((no) => no === value)
  return { ...answered, result: [isNo ? false : value].flat(Number.POSITIVE_INFINITY) }
}
