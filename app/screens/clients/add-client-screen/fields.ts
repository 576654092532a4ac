/*
 * Describes the fields of the client form as data: fixed lists for the client, the location and
 * the contact, and a conversion for the fields that a company defines itself. Both kinds of entry
 * carry a type, which says how the field is filled in, and a key, from which `serverNameOf` gets
 * the name used in validation errors. The labels of the fixed fields are translated once, when the
 * module is loaded.
 */
import type { BasicField } from "../../../components/fields"
import { type TxKey, translate } from "../../../i18n"
import type { CustomField, FormValues } from "../../../models/client-store/client-form"
import { renderName } from "../../../utils"

/** A field that exists for every company. */
type ClientEntry = BasicField & {
  /**
   * Unique only within its own list: 1 is the client's name, the address and also the contact's
   * name.
   */
  _id: number
  key: Exclude<Extract<keyof FormValues, string>, "customFields">
}
/** A field that the company has defined itself, with its index among them. */
type CustomEntry = BasicField & Pick<CustomField, "_id" | "key" | "sources"> & { place: number }
/**
 * Only a company's entry has a `place`. The key doesn't tell the two kinds apart, as a company may
 * name its own field "chain" too.
 */
export type Entry = ClientEntry | CustomEntry

/**
 * Without further arguments an entry is an optional text field.
 */
const entry = (
  _id: number,
  key: ClientEntry["key"],
  label: TxKey,
  type: "text" | "switch" | "select" | "address" = "text",
  required = false,
): ClientEntry => ({ _id, name: translate(label), type, key, required })

/**
 * The order of the entries is the order on the screen, and also the one in which the first refused
 * field is looked for.
 */
export const clientInfoList = [
  entry(1, "name", "clientDetails.name", "text", true),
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
  entry(1, "formattedAddress", "clientDetails.selectLocation", "address"),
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

/**
 * The types that a company's field may keep; others become "text". As "switch", "select" and
 * "address" aren't among them, a company's field of type "select" with the key "chain" is a plain
 * text field and not the picker for chains.
 */
const customTypes = ["number", "photo", "media", "date", "custom_list"]

/**
 * Companies choose the keys of their own fields freely, so only the type decides how a field is filled in.
 */
export const customEntry = (field: Omit<CustomField, "value">, place: number): CustomEntry => ({
  _id: field._id,
  key: field.key,
  sources: field.sources,
  name: renderName(field.name, field.local_name),
  type: customTypes.includes(field.type) ? field.type : "text",
  place,
})

/**
 * Holds only the names that differ. "cellPhone" becomes "cell_phone", while "email" or a company's
 * own "tables" isn't listed and is used as it is.
 */
const serverNames: Partial<Record<string, string>> = {
  phoneNumber: "phone",
  formattedAddress: "formatted_address",
  clientCode: "client_code",
  contactName: "contact_name",
  cellPhone: "cell_phone",
  areaTags: "area_tags",
  clientTags: "client_tags",
  selectedChannel: "channel",
}

/** The field's name in the back office's validation errors. */
export const serverNameOf = ({ key }: Entry) => serverNames[key] ?? key
