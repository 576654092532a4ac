/*
 * Turns the record of a visit into what a timeline shows: formatted times and one flat list of
 * activities. `VisitTimeline.from` runs the functions in the field table, and the one for
 * `activities` joins the five received lists by kind, not by time. Each record gets a common
 * shape, with its comments and a `payload` made by the row of `payloads` for its kind. The answers
 * of a form go one step further and become fields with options and a state, both worked out from
 * type and value. A list that is null or left out counts as empty.
 */
import { formatDuration, getFormattedDate } from "../../../utils/dates"
import type { FormAnswer, FormAnswers } from "../../../utils/form-answers"
import { type FormFieldState, type FormFieldType, formOption } from "../../../utils/form-answers"
import type { ReceivedMedia } from "./media"
import { field, list, model, text, unfilled } from "./response-model"

type Time = number | string

/** A user's comment on an activity of a visit. */
export class Comment extends model({
  id: field("", "_id"),
  comment: text,
  time: field(0),
  userId: field("", "user_id"),
  userName: field("", "user_name"),
  userType: field("rep", "user_type"),
  name: field("", unfilled),
}) {}

/** An activity as it is received. Empty lists may be left out. */
type ReceivedActivity = { _id: string; time: Time; comments?: object[] | null }
type ReceivedNote = ReceivedActivity & { content: string }
type ReceivedPhoto = ReceivedActivity & { photo?: string | null; media?: ReceivedMedia[] | null }
type ReceivedTask = ReceivedActivity & {
  start_photo?: string | null
  start_media?: ReceivedMedia[] | null
  end_photo?: string | null
  end_media?: ReceivedMedia[] | null
}
type ReceivedForm = ReceivedActivity & { results?: FormAnswers | null }
/**
 * Shown as text: 3 becomes "3" and 0 stays "0", while null or a missing quantity becomes "".
 */
type Quantity = number | string | null
type ReceivedAudit = ReceivedActivity & {
  audits?: {
    _id: string
    product_id: string
    product_name: string
    audit_time: Time
    inventories?: {
      _id: string
      shelf_qun?: Quantity
      shelf_price?: Quantity
      store_qun?: Quantity
      exp_date?: Quantity
      note?: string | null
      photo?: string | null
    }[]
  }[]
}

/**
 * An empty plain address counts as none, hence `||` and not `??`. Then the first file is used, at
 * its own address and not that of a thumbnail; without files the result is undefined.
 */
const address = (plain: string | null | undefined, media: ReceivedMedia[] | null | undefined) =>
  plain || media?.[0]?.publicUrl

/** What each kind of activity shows, in the order in which a visit lists them. */
const payloads = {
  note: (note: ReceivedNote) => note.content,
  photo: (photo: ReceivedPhoto) => address(photo.photo, photo.media),
  task: (task: ReceivedTask) => ({
    startPhoto: address(task.start_photo, task.start_media),
    endPhoto: address(task.end_photo, task.end_media),
  }),
  // The function is a const declared further down. That works because this row runs only when a
  // visit is made, after the whole module has loaded.
  form: (form: ReceivedForm) => _getAndFormatFormResults(form.results),
  audit: ({ audits }: ReceivedAudit) =>
    (audits ?? []).map((audit) => ({
      _id: audit._id,
      product: { _id: audit.product_id, name: audit.product_name },
      created_at: audit.audit_time,
      inventories: (audit.inventories ?? []).map((inventory) => ({
        _id: inventory._id,
        shelf_qun: `${inventory.shelf_qun ?? ""}`,
        shelf_price: `${inventory.shelf_price ?? ""}`,
        store_qun: `${inventory.store_qun ?? ""}`,
        exp_date: `${inventory.exp_date ?? ""}`,
        note: inventory.note,
        photo: inventory.photo,
      })),
    })),
}
/**
 * Derived from the functions above, so a new row there also extends `ActivityType` and `Activity`.
 * Its records show up only once `_getActivites` passes their list too.
 */
type Payloads = { [Type in keyof typeof payloads]: ReturnType<(typeof payloads)[Type]> }
export type ActivityType = keyof Payloads
/**
 * A union with one member for each kind, so a check of `activityType` also tells the type of
 * `payload`.
 */
export type Activity = {
  [Type in ActivityType]: {
    id: string
    time: Time
    activityType: Type
    payload: Payloads[Type]
    commentsCount: number
    comments: Comment[]
  }
}[ActivityType]

type ReceivedVisit = {
  /**
   * An empty `_id` falls back to `id` as text: "" with 7 gives "7".
   */
  _id?: string | null
  id?: string | number
  /**
   * Must be present: `timestamp` calls `toString` on it, which throws on null or undefined.
   */
  time: Time
  start_time: Time
  /**
   * Null becomes 0 through `Number`. With 0, a visit that started an hour ago has a duration of
   * about 01:00:00, counted until now.
   */
  total_time?: Time | null
  notes?: ReceivedNote[] | null
  photos?: ReceivedPhoto[] | null
  tasks?: ReceivedTask[] | null
  forms?: ReceivedForm[] | null
  audits?: ReceivedAudit[] | null
}

/** A visit as the timeline lists it. */
export class VisitTimeline extends model({
  id: field("", ({ _id, id }: ReceivedVisit) => _id || `${id}`),
  title: field("", "user_name"),
  clientTitle: field("", "client_name"),
  /** Where the visit started. */
  clientLocation: field<{ lat: number; lng: number } | "">("", "start_geo_tag"),
  time: field("", ({ time }: ReceivedVisit) => getFormattedDate(Number(time), "hh:mm A")),
  duration: field("", ({ total_time, start_time }: ReceivedVisit) =>
    formatDuration(Number(total_time), Number(start_time)),
  ),
  activities: list<Activity>(({ notes, photos, tasks, forms, audits }: ReceivedVisit) =>
    _getActivites(notes, photos, tasks, forms, audits),
  ),
  date: field("", ({ time }: ReceivedVisit) => getFormattedDate(Number(time), "dddd YYYY-MM-DD")),
  timestamp: field<number | string>(0, ({ time }: ReceivedVisit) => time.toString()),
  visitId: field("", "visit_id"),
}) {}

/** The activities of one visit, with their comments. */
export const _getActivites = (
  notes: ReceivedNote[] | null | undefined,
  photos: ReceivedPhoto[] | null | undefined,
  tasks: ReceivedTask[] | null | undefined,
  forms: ReceivedForm[] | null | undefined,
  audits: ReceivedAudit[] | null | undefined,
): Activity[] => [
  ..._pushActivites(notes, "note"),
  ..._pushActivites(photos, "photo"),
  ..._pushActivites(tasks, "task"),
  ..._pushActivites(forms, "form"),
  ..._pushActivites(audits, "audit"),
]

/**
 * The cast below hides a mismatch from the compiler, so the list and the kind must fit: photos
 * passed as "task" would just get two undefined addresses.
 */
export const _pushActivites = (
  activities: ReceivedActivity[] | null | undefined,
  activityType: ActivityType,
) =>
  (activities ?? []).map(
    (activity) =>
      ({
        id: activity._id,
        time: activity.time,
        activityType,
        // Each kind of activity comes in a list of its own, so the record is the one that its row expects.
        payload: payloads[activityType](activity as never),
        commentsCount: activity.comments?.length ?? 0,
        comments: _getComments(activity.comments),
      }) as Activity,
  )

/**
 * `from` doesn't fill gaps with defaults: a comment sent without `user_type` has undefined there,
 * not "rep". Only `name`, which is never read from the record, gets its default.
 */
export const _getComments = (comments: object[] | null | undefined) =>
  (comments ?? []).map((comment) => Comment.from(comment))

export type FormItem = {
  type: FormFieldType
  name: string | undefined
  key: string
  payload: null
  /**
   * Made from the answer itself, not from the choices that the form offered.
   */
  options: unknown
  state: FormFieldState
}

/** The answers of a filled form as fields that only show. */
export const _getAndFormatFormResults = (results: FormAnswers | null | undefined): FormItem[] =>
  Object.entries<FormAnswer>(results ?? {}).map(([key, { type, label, name, value }]) => ({
    type,
    name: label ?? name,
    key,
    payload: null,
    options: answerOptions(value, type),
    state: _detectFormItemState(value, type),
  }))

const asOption = (value: unknown) => (typeof value === "string" ? formOption(value) : value)
/**
 * Null for empty text, because splitting "" would give one empty part. "Red,Blue" gives "Red" and
 * "Blue"; spaces around a comma stay.
 */
const parts = (value: unknown) => (typeof value === "string" && value ? value.split(",") : null)

/**
 * A single "list" answer is wrapped in an array, and one that is already an array stays as it is.
 * For "multi_select" the parts are plain strings, and a value without parts, such as [], is passed
 * on unchanged.
 */
function answerOptions(value: unknown, type: FormFieldType) {
  if (type === "list") return Array.isArray(value) ? value : [asOption(value)]
  return type === "multi_select" ? (parts(value) ?? value) : value
}

/**
 * A type without a row here, such as "barcode_scan", gets an empty state from
 * `_detectFormItemState`.
 */
const states: Partial<Record<FormFieldType, (value: unknown) => object>> = {
  text: (text) => ({ text }),
  number: (text) => ({ text }),
  photo: (capturedImage) => ({ capturedImage, showImage: false }),
  boolean: (value) => ({ selectedOption: value ? "YES" : "NO" }),
  date: (selectedDate) => ({ selectedDate }),
  list: (value) => ({ selectedOption: asOption(value) }),
  signature: (base64SignatureImg) => ({ base64SignatureImg }),
  product_barcode_scan: (barcodeValue) => ({ barcodeValue }),
  // Here the parts become option records, unlike the plain strings in `options`. Nothing chosen,
  // sent as "" or [], gives null and not an empty list.
  multi_select: (value) => ({ selectedOptions: parts(value)?.map(formOption) ?? null }),
}
/** What the field of a received answer shows. */
export const _detectFormItemState = (value: unknown, type: FormFieldType): FormFieldState =>
  states[type]?.(value) ?? {}

/** The minutes of the time between two moments, without its whole hours. */
export const _getDuration = (start: number, end: number) =>
  `${Math.floor(Math.max(0, end - start) / 60_000) % 60}`
