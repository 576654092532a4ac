import type { ValuesOf } from "../../../database/engine/types"
import { imageAddress, type ReceivedMedia } from "./media"
import {
  each,
  field,
  flag,
  linkedIds,
  linkedRecords,
  list,
  model,
  orElse,
  received,
  text,
  unfilled,
} from "./response-model"

type ReceivedClient = {
  _id: string
  lat?: number | string | null
  lng?: number | string | null
  last_location_update?: number | string | null
  financials?: { credit_limit?: number | null } | null
  paymentTerm?: { due_days: number } | null
  tax_number?: string | number | null
  status?: { _id: string; status: string } | null
  customFields?: Record<string, unknown> | null
}
type IdAndName = { _id: string; name: string; local_name?: string }

const textOrNull = (value: string | number | null | undefined) =>
  (value ?? null) === null ? null : `${value}`

/**
 * The records without `is_selected`: the client form sends it along with a client's tags, and the back office
 * returns it. If it were stored, it would filter the search for clients.
 */
const withoutMarks =
  <Item extends { readonly _id?: string }>(name: string) =>
  (record: Readonly<Record<string, Item[]>>) => {
    const items = record[name] as Item[] // Not checked.
    return items && linkedRecords(items).map((item): Item => ({ ...item, is_selected: undefined }))
  }

type ReceivedMsl = ValuesOf<"AvailabilityMsl">
/** Companies fill in these lists by hand. A missing name must not keep the whole client from being stored. */
const mustStockLists = ({ availability_msl: lists }: { availability_msl?: ReceivedMsl[] }) =>
  lists &&
  linkedRecords(lists).map(
    (list): ReceivedMsl => ({
      ...list,
      name: list.name ?? "",
      category_id: list.category_id ?? "",
      product_ids:
        list.product_ids &&
        linkedRecords(list.product_ids).map((product) => ({ ...product, name: product.name ?? "" })),
    }),
  )

const blankTag = { _id: "", tag: "", type: "", disabled: false }
const blankSpeciality = { _id: "", name: "", local_name: "", disabled: false, is_selected: false }

/** A client, read from the list of clients. */
export class Client extends model({
  id: field("", "_id"),
  ...each(text, "name", "website", "email", "city", "country", "state", "zip", "comment"),
  ...each(text, "createdAt", "updatedAt"),
  ...each(flag, "disabled", "enable_payment_terms_grace_period_days", "enable_invoice_balance_limit"),
  ...each(field(0), "payment_terms_grace_period_days", "invoice_balance_limit"),
  formattedAddress: field("", "formatted_address"),
  parentClientId: field("", "parent_client_id"),
  cellPhone: field("", "cell_phone"),
  phoneNumber: field("", "phone"),
  contactName: field("", "contact_name"),
  contactTitle: field("", "contact_title"),
  clientCode: field("", "client_code"),
  locationVerified: field(false, "location_verified"),
  profilePicture: field<string | null>(null, "profile_pic"),
  logo: field<string | null>(null),
  // Some companies' positions arrive as text.
  lat: field(0, ({ lat }: ReceivedClient) => Number.parseFloat(`${lat}`)),
  lng: field(0, ({ lng }: ReceivedClient) => Number.parseFloat(`${lng}`)),
  /** The radius of the client's geofence in metres, -1 for the company's own. */
  radius: field(-1, orElse("geofencing_radius", -1)),
  lastLocationUpdate: field<string | null>("", (client: ReceivedClient) =>
    textOrNull(client.last_location_update),
  ),
  tags: field<ValuesOf<"Tag">[]>(() => [{ ...blankTag }], withoutMarks("tags")),
  specialities: field<ValuesOf<"Speciality">[]>(() => [{ ...blankSpeciality }], withoutMarks("speciality")),
  assignedTo: field<ValuesOf<"AssignedTo">[]>(
    () => [{ _id: "", name: "" }],
    ({ assigned_to }: { assigned_to?: ValuesOf<"AssignedTo">[] }) => linkedRecords(assigned_to),
  ),
  job_category: list<ValuesOf<"JobCategory">>(),
  lines: received<ValuesOf<"ProductLine">[] | undefined>(orElse("lines", () => [])),
  availability_msl: received(mustStockLists),
  assigned_products: received<string[]>(linkedIds("assigned_products")),
  sv_priceList: received<string | null>(),
  payment_type: field("credit", orElse("payment_type", "credit")),
  financials: field<{ id: string; creditLimit: number | null } | null>(
    null,
    ({ _id, financials }: ReceivedClient) => ({ id: _id, creditLimit: financials?.credit_limit ?? null }),
  ),
  /** The due time of invoices, in days. */
  paymentTerm: field(0, ({ paymentTerm }: ReceivedClient) => paymentTerm?.due_days ?? 0),
  tax_number: field<string | null>("", (client: ReceivedClient) => textOrNull(client.tax_number)),
  toBeDeleted: field(false, () => false),
  // Only the client's own record tells these.
  isChain: field(false, unfilled),
  chain: field<IdAndName | null>(() => ({ _id: "", name: "" }), unfilled),
  customFields: field<Record<string, unknown>>(() => ({}), unfilled),
  status: received<{ status: string; _id: string } | null | undefined>(unfilled),
  channel: received<IdAndName | null | undefined>(unfilled),
  speciality: received<ValuesOf<"Speciality">[] | undefined>(unfilled),
}) {
  /** From the client's own record, which has more fields than the list, for the client form. */
  static fromDetails(record: object) {
    return Client.from(record, {
      lat: "lat",
      lng: "lng",
      // A back office may send only the ids of the assigned representatives. They are needed all the same: a
      // representative who isn't among them counts as no longer assigned to the client.
      assignedTo: ({ assigned_to: people }: { assigned_to?: ValuesOf<"AssignedTo">[] }) =>
        (people && linkedRecords(people)) as ValuesOf<"AssignedTo">[], // Not checked.
      lines: unfilled,
      toBeDeleted: unfilled,
      isChain: orElse("isChain", false),
      chain: "chain",
      channel: "channel",
      speciality: orElse("speciality", () => []),
      status: ({ status }: ReceivedClient) =>
        status && Object.keys(status).length > 0 ? { status: status.status, _id: status._id } : null,
      customFields: ({ customFields }: ReceivedClient) => withPictureAddresses(customFields),
    })
  }
}

/** The client form shows a picture among the custom fields by its address. */
const withPictureAddresses = (customFields: Record<string, unknown> | null | undefined) =>
  Object.fromEntries(
    Object.entries(customFields ?? {}).map(([key, value]) => [
      key,
      isMedia(value) ? { uri: imageAddress(value), _id: value._id } : value,
    ]),
  )

const isMedia = (value: unknown): value is ReceivedMedia =>
  typeof value === "object" && value !== null && "media_id" in value

export class Tag extends model({ ...each(text, "_id", "tag", "type"), disabled: flag }) {}

const speciality = {
  ...each(text, "_id", "name", "local_name"),
  disabled: flag,
  is_selected: field(false, unfilled),
}
export class SpecialityModel extends model(speciality) {}
export class ChainModel extends model({ ...speciality, client_code: text }) {}

/** A field that the company added to its client form, still without an answer. */
export class ClientFields {
  value = ""
  _id: string
  name: string
  local_name: string
  key: string
  type: string
  /** The choices of a field that offers a list. */
  sources: ListChoice[] | null

  constructor(definition: Omit<ClientFields, "value" | "sources"> & { sources?: ListChoice[] | null }) {
    this._id = definition._id
    this.name = definition.name
    this.local_name = definition.local_name
    this.key = definition.key
    this.type = definition.type
    this.sources = definition.sources ?? null
  }
}
type ListChoice = { source_id: string; source_name: string | number }

const nowhere = field(() => ({ latitude: 0, longitude: 0 }), unfilled)

/** The representative's last visit, while it is open. */
export class Visit extends model({
  clientId: field("", "client"),
  clientName: field("", "client_name"),
  visitId: field("", "visit_id"),
  visitTime: field(0, "start_time"),
  visitType: field("VISIT", unfilled),
  ...each(nowhere, "clientGeoLocation", "startGeoTag", "geoTag"),
  ...each(field(0, unfilled), "startTime", "batteryLevel"),
  ...each(field("", unfilled), "syncId", "userId", "userName", "journeyId"),
  tags: list<ValuesOf<"Tag">>(unfilled),
}) {}

/** How often a client was visited this month, for one product line. */
export class FrequencyReportModel extends model({
  ...each(received<string>(), "_id", "visit_id", "rep_id", "client_id", "line_id", "classification_id"),
  ...each(received<string>(), "rep", "client", "line", "classification", "Company"),
  ...each(received<number>(), "visit_count", "targets", "historical_targets"),
  ...each(received<number>(), "snapShot", "coverage", "conformity"),
}) {}
