import { type TxKey, translate } from "../../../i18n"
import type { CustomField, FormValues } from "../../../models/client-store/client-form"

/** A field that every company has. */
type ClientEntry = {
  _id: number
  name: string
  type: "string" | "switch" | "select"
  key: Exclude<Extract<keyof FormValues, string>, "customFields">
  mandatory: boolean
}
/** A field of this company's own, with its place among them. */
export type CustomEntry = Omit<CustomField, "value"> & { place: number }
export type Entry = ClientEntry | CustomEntry

const entry = (
  _id: number,
  key: ClientEntry["key"],
  label: TxKey,
  type: ClientEntry["type"] = "string",
  mandatory = false,
): ClientEntry => ({ _id, name: translate(label), type, key, mandatory })

export const clientInfoList = [
  entry(1, "name", "clientDetails.name", "string", true),
  entry(2, "clientCode", "clientDetails.clientCode"),
  entry(3, "isChain", "clientDetails.IsChain", "switch"),
  entry(4, "chain", "clientDetails.selectChain", "select"),
  entry(5, "selectedChannel", "clientDetails.selectChannel", "select"),
  entry(6, "clientTags", "clientDetails.selectClientTag", "select"),
  entry(7, "areaTags", "clientDetails.selectAreaTag", "select"),
  entry(8, "speciality", "clientDetails.speciality", "select"),
  entry(9, "tax_number", "clientDetails.taxNumber"),
  entry(10, "comment", "clientDetails.comment"),
]
export const locationInfoList = [
  entry(1, "formattedAddress", "clientDetails.selectLocation", "select"),
  entry(2, "country", "clientDetails.country"),
  entry(4, "city", "clientDetails.city"),
  entry(5, "state", "clientDetails.state"),
]
export const contactInfoList = [
  entry(1, "contactName", "clientDetails.contactName"),
  entry(2, "email", "clientDetails.email"),
  entry(3, "cellPhone", "clientDetails.cellPhone"),
  entry(4, "phoneNumber", "clientDetails.clientPhone"),
  entry(5, "website", "clientDetails.website"),
]

const customTypes = { photo: "photo", media: "photo", date: "date", custom_list: "list" } as const

/** How a field is filled. A company may call its own fields whatever it likes: there only the type counts. */
export const itemType = (item: Entry) =>
  "place" in item ? (customTypes[item.type as keyof typeof customTypes] ?? "string") : item.type

const serverNames: Partial<Record<string, string>> = {
  phoneNumber: "phone",
  formattedAddress: "formatted_address",
  clientCode: "client_code",
  contactName: "contact_name",
  contactTitle: "contact_title",
  cellPhone: "cell_phone",
  areaTags: "area_tags",
  clientTags: "client_tags",
  selectedChannel: "channel",
}

/** What the back office calls a field when it refuses it. */
export const serverNameOf = ({ key }: Entry) => serverNames[key] ?? key
