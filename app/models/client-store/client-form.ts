import { type SnapshotIn, type SnapshotOut, types } from "mobx-state-tree"
import type { ValuesOf } from "../../database/engine/types"
import type { Coordinates } from "../../platform/location/types"
import type { LocalFile } from "../../services/api/media-upload"
import type { Client, ClientFields } from "../../services/api/models/clients"
import { generateSyncId } from "../../utils/ids"
import { numberAsTyped } from "../../utils/money"
import { plainCode, straight } from "../../utils/text"

type Named = { readonly _id: string; readonly name: string }
type Channel = Partial<Named> & { readonly localName?: string }
type Tag = ValuesOf<"Tag">
type Speciality = ValuesOf<"Speciality">

/** A picture in the back office's media storage. Until it is uploaded, it has an id from the phone. */
type Picture = LocalFile & { readonly _id: string }
/** One of the company's own fields, with this client's value. */
export type CustomField = Omit<ClientFields, "value"> & { readonly value: string | number | Picture | null }

const noChain: Named = { _id: "", name: "" }

export const ClientForm = types.model("ClientForm", {
  name: "",
  clientCode: "",
  coordinates: types.frozen<Coordinates>({ latitude: 0, longitude: 0 }),
  /** Null until the address is looked up: the back office doesn't send the street. */
  street: types.optional(types.maybeNull(types.string), ""),
  city: "",
  state: "",
  country: "",
  formattedAddress: "",
  /** The back office has confirmed the place: it can't be changed any more. */
  location_verified: false,
  /** An empty list after the user has cleared the choice. */
  selectedChannel: types.frozen<Channel | readonly never[]>({}),
  isChain: false,
  chain: types.frozen<Named>(noChain),
  speciality: types.frozen<readonly Speciality[]>([]),
  comment: "",
  contactName: "",
  phoneNumber: "",
  cellPhone: "",
  email: "",
  website: "",
  areaTags: types.frozen<readonly Tag[]>([]),
  clientTags: types.frozen<readonly Tag[]>([]),
  customFields: types.frozen<readonly CustomField[]>([]),
  tax_number: "",
})
export type FormValues = SnapshotIn<typeof ClientForm>

const selected = <Item extends object>(items: readonly Item[] = []) =>
  items.map((item) => ({ ...item, is_selected: true }))

/** The form's values for a client from the back office, without the custom fields. */
export const formOf = (client: Client) =>
  ({
    name: client.name ?? "",
    isChain: client.isChain ?? false,
    comment: client.comment ?? "",
    tax_number: client.tax_number ?? "",
    formattedAddress: client.formattedAddress ?? "",
    clientCode: client.clientCode ?? "",
    contactName: client.contactName ?? "",
    email: client.email ?? "",
    phoneNumber: client.phoneNumber ?? "",
    cellPhone: client.cellPhone ?? "",
    country: client.country ?? "",
    state: client.state ?? "",
    city: client.city ?? "",
    website: client.website ?? "",
    street: null,
    chain: client.chain ?? noChain,
    selectedChannel: client.channel ? { ...client.channel, localName: client.channel.local_name } : noChain,
    speciality: selected(client.speciality),
    areaTags: selected(client.tags?.filter(({ type }) => type === "area")),
    clientTags: selected(client.tags?.filter(({ type }) => type !== "area")),
    location_verified: client.locationVerified ?? false,
    // Some companies' positions arrive as text.
    coordinates: { latitude: Number(client.lat) || 0, longitude: Number(client.lng) || 0 },
  }) satisfies FormValues

const shownValue = ({ type }: CustomField, value: unknown) =>
  // The back office sends a picture as an object, which the form can show. A change that is still in the
  // queue contains only its id.
  (type === "media" && typeof value === "string" && value
    ? { _id: value, uri: "" }
    : value) as CustomField["value"]

/** The company's fields with the values of a client, by their keys. */
export const withValues = (fields: readonly CustomField[], values: Readonly<Record<string, unknown>>) =>
  fields.map((field) =>
    field.key in values ? { ...field, value: shownValue(field, values[field.key]) } : field,
  )

/** On the phone, 0, 0 stands for an unknown position. The back office must not store it as the client's. */
const sentPlace = ({ latitude: lat, longitude: lng }: Coordinates) =>
  lat || lng ? { lat, lng } : { lat: null, lng: null }

const sentValue = ({ type, value }: CustomField) => {
  if (typeof value === "object") return value?._id
  return type === "number" && typeof value === "string" ? numberAsTyped(value) : value
}

/**
 * The request body for the form, with the fields in the back office's order. Upload the files before. With
 * `creatorId` it is a new client, who is assigned to that representative.
 */
export const clientOf = (
  form: SnapshotOut<typeof ClientForm>,
  creatorId?: string,
  /** The company's fields that had a value when the form was opened, by their keys. */
  filledBefore: ReadonlySet<string> = new Set(),
) => {
  const isNew = creatorId !== undefined
  const { speciality, street } = form
  return {
    name: straight(form.name).trim(),
    client_code: plainCode(form.clientCode),
    ...sentPlace(form.coordinates),
    // If the address wasn't looked up, the back office keeps the street that it has.
    ...(street !== null && { street }),
    city: form.city,
    state: form.state,
    country: form.country,
    formatted_address: form.formattedAddress,
    channel: ("_id" in form.selectedChannel && form.selectedChannel._id) || null,
    ...(isNew && { speciality }),
    tags: [...form.areaTags, ...form.clientTags].map(({ _id, tag, type, is_selected }) => ({
      _id,
      tag,
      type,
      is_selected,
    })),
    isChain: form.isChain,
    chain: (!(isNew && form.isChain) && form.chain._id) || null,
    ...(isNew ? { assigned_to: [creatorId] } : { speciality }),
    comment: form.comment,
    contact_name: form.contactName,
    phone: plainCode(form.phoneNumber),
    cell_phone: plainCode(form.cellPhone),
    email: plainCode(form.email),
    website: plainCode(form.website),
    tax_number: plainCode(form.tax_number),
    // What was never filled isn't sent. What was cleared is sent empty: without it, the former value would stay.
    customFields: Object.fromEntries(
      form.customFields.flatMap((field) => {
        const value = sentValue(field) || (filledBefore.has(field.key) ? "" : undefined)
        return value === undefined ? [] : [[field.key, value]]
      }),
    ),
    sync_id: generateSyncId(),
  }
}
