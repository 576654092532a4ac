import { type SnapshotIn, type SnapshotOut, types } from "mobx-state-tree"
import type { ValuesOf } from "../../database/engine/types"
import type { Coordinates } from "../../platform/location/types"
import type { LocalFile } from "../../services/api/media-upload"
import type { Client, ClientFields } from "../../services/api/models/clients"
import { generateSyncId } from "../../utils/ids"

type Named = { readonly _id: string; readonly name: string }
type Channel = Partial<Named> & { readonly localName?: string }
type Tag = ValuesOf<"Tag">
type Speciality = ValuesOf<"Speciality">

/** A picture of the media storage. A new one has the phone's id until it is uploaded. */
type Picture = LocalFile & { readonly _id: string }
/** One of the company's own fields, with this client's value. */
export type CustomField = Omit<ClientFields, "value"> & { readonly value: string | number | Picture | null }

export const noChain: Named = { _id: "", name: "" }

export const ClientForm = types.model("ClientForm", {
  name: "",
  clientCode: "",
  coordinates: types.frozen<Coordinates>({ latitude: 0, longitude: 0 }),
  /** Only known after the address was looked up: the back office doesn't tell it. */
  street: "",
  city: "",
  state: "",
  country: "",
  formattedAddress: "",
  /** The back office has confirmed the place: it can't be changed any more. */
  location_verified: false,
  /** An empty list after the choice was taken back. */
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

/** A client of the back office as the form shows him, without the values of his custom fields. */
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
    street: "",
    chain: client.chain ?? noChain,
    selectedChannel: client.channel ? { ...client.channel, localName: client.channel.local_name } : noChain,
    speciality: selected(client.speciality),
    areaTags: selected(client.tags?.filter(({ type }) => type === "area")),
    clientTags: selected(client.tags?.filter(({ type }) => type !== "area")),
    location_verified: client.locationVerified ?? false,
    coordinates: { latitude: client.lat || 0, longitude: client.lng || 0 },
  }) satisfies FormValues

/** The company's fields with the values of a client, by their keys. */
export const withValues = (fields: readonly CustomField[], values: Readonly<Record<string, unknown>>) =>
  fields.map((field) =>
    // Pictures come as the form shows them, everything else as text or number.
    field.key in values ? { ...field, value: values[field.key] as CustomField["value"] } : field,
  )

const sentValue = (value: CustomField["value"]) => (typeof value === "object" ? value?._id : value)

/**
 * The form as the back office takes it, field by field in its order. Its files have to be uploaded before. A new client
 * is assigned to the representative who creates him.
 */
export const clientOf = (form: SnapshotOut<typeof ClientForm>, creatorId?: string) => {
  const isNew = creatorId !== undefined
  const { speciality, street } = form
  return {
    name: form.name,
    client_code: form.clientCode,
    lat: form.coordinates.latitude,
    lng: form.coordinates.longitude,
    // Only a look-up of the address tells it. An empty one would erase what the back office has.
    ...((isNew || street) && { street }),
    city: form.city,
    state: form.state,
    country: form.country,
    formatted_address: form.formattedAddress,
    channel: ("_id" in form.selectedChannel && form.selectedChannel._id) || null,
    ...(isNew && { speciality }),
    tags: [...form.areaTags, ...form.clientTags],
    isChain: form.isChain,
    chain: (!(isNew && form.isChain) && form.chain._id) || null,
    ...(isNew ? { assigned_to: [creatorId] } : { speciality }),
    comment: form.comment,
    contact_name: form.contactName,
    phone: form.phoneNumber,
    cell_phone: form.cellPhone,
    email: form.email,
    website: form.website,
    tax_number: form.tax_number,
    // Without a value, the one that the back office has stays.
    customFields: Object.fromEntries(
      form.customFields.flatMap(({ key, value }) => (sentValue(value) ? [[key, sentValue(value)]] : [])),
    ),
    sync_id: generateSyncId(),
  }
}
