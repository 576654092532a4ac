import type { ValuesOf } from "../../../database/engine/types"
import {
  coverPhoto,
  firstOrNone,
  type MediaWithThumbnail,
  mediaList,
  type ReceivedMedia,
  secondOrFirst,
  thirdOrItself,
} from "./media"
import { each, field, flag, list, model, orElse, received, stored, text, unfilled } from "./response-model"

type Reference = { _id: string }
type Creator = { _id: string; type: string; name: string }
type CustomFields = Record<string, unknown>

const references = (ids: string[]): Reference[] => ids.map((_id) => ({ _id }))
/** A record without references may have null in place of the list. */
const referenceList = (key: string) =>
  list<Reference>((record: Readonly<Record<string, string[] | null>>) => references(record[key] ?? []))

// The creator of a record is stored whole, or only by name.
const creator = received<Creator>(({ creator: { _id, type, name } }: { creator: Creator }) => ({
  _id,
  type,
  name,
}))
const creatorName = field("", (record: { creator: Creator }) => record.creator.name)

// Pictures come in the field itself, or beside it where the field holds their ids.
type WithMedia = { media?: ReceivedMedia[] | null; cover_photo?: ReceivedMedia | null }
type WithPopulatedMedia = {
  media_populated?: ReceivedMedia[] | null
  cover_photo_populated?: ReceivedMedia | null
}
const pictures = {
  media: list<MediaWithThumbnail>(({ media }: WithMedia) => mediaList(media, thirdOrItself)),
  cover_photo: received<MediaWithThumbnail | null>((record: WithMedia) => coverPhoto(record.cover_photo)),
}
const populatedMedia = list<MediaWithThumbnail>(({ media_populated }: WithPopulatedMedia) =>
  mediaList(media_populated, firstOrNone),
)
const populatedCoverPhoto = received<MediaWithThumbnail | null>((record: WithPopulatedMedia) =>
  coverPhoto(record.cover_photo_populated),
)
const customFields = field<CustomFields>(
  () => ({}),
  orElse("customFields", () => ({})),
)

export class AssetModel extends model({
  _id: received<string>(),
  ...each(text, "name", "local_name", "description", "barcode", "model", "year", "createdAt"),
  manufacturer: received<string | undefined>(),
  asset_types: list<string>(),
  // Null counts, too: the asset was removed from its location.
  location: received<Reference | null>(({ location }: { location?: string | null }) =>
    location ? { _id: location } : null,
  ),
  ...pictures,
  customFields,
  disabled: flag,
  creator: creatorName,
}) {}

export class AssetTypeModel extends model({
  _id: received<string>(),
  ...each(text, "name", "local_name", "color"),
  disabled: flag,
}) {}

export class AssetUnitModel extends model({
  ...each(received<string>(), "_id", "name"),
  ...each(text, "local_name", "description", "serial_nu", "createdAt"),
  asset: received<Reference>(({ asset }: { asset: string }) => ({ _id: asset })),
  ...pictures,
  customFields,
  disabled: flag,
  creator: creatorName,
}) {}

export class ItemStatusTypeModel extends model({
  _id: received<string>(),
  ...each(text, "name", "local_name", "createdAt"),
  updatedAt: received<string>(),
  ...each(flag, "is_default", "disabled"),
  creator: field("", unfilled),
}) {}

type ClientName = { _id: string; name: string; client_code?: string }

/** A site of a client. */
export class ClientLocationModel extends model({
  ...each(received<string>(), "_id", "name"),
  ...each(text, "description", "address", "createdAt"),
  client: received<ClientName>(
    ({ client: { _id, name, client_code } }: { client: ClientName }): ClientName => ({
      _id,
      name,
      client_code,
    }),
  ),
  contacts: list<string>(),
  media: populatedMedia,
  cover_photo: populatedCoverPhoto,
  /** Longitude first. */
  geoPoint: list<number>(
    ({ geoPoint }: { geoPoint?: { coordinates?: number[] } | null }) => geoPoint?.coordinates ?? [],
  ),
  customFields: field<CustomFields>(() => ({})),
  disabled: flag,
  creator: creatorName,
}) {}

export class ClientContactModel extends model({
  ...each(received<string>(), "_id", "name"),
  ...each(text, "local_name", "phone1", "phone2", "email", "title", "extra_info"),
  disabled: flag,
}) {}

const populatedClient = received<Record<string, unknown>>(orElse("client_populated", () => ({})))

export class WorkOrderModel extends model({
  ...each(received<string>(), "_id", "name", "status", "createdAt", "updatedAt"),
  ...each(received<string | undefined>(), "local_name", "description", "client_location", "priority_human"),
  assigned_to: referenceList("assigned_to"),
  assets: referenceList("assets"),
  asset_units: referenceList("asset_units"),
  workorder_categories: referenceList("workorder_categories"),
  forms: list<ValuesOf<"NameAndId">>("forms_populated"),
  client: populatedClient,
  media: populatedMedia,
  cover_photo: populatedCoverPhoto,
  due_date: field<number | null | undefined>(null),
  start_date: field<number | null>(null, (order: { start_date?: number | null }) => order.start_date || 0),
  priority: field(1),
  /** The days on which the work order repeats. */
  build: list<string>(({ build }: { build?: { day: string }[] | null }) =>
    (build ?? []).map(({ day }) => day),
  ),
  teams: list<string>(unfilled),
  disabled: flag,
  creator,
}) {}

export class WorkOrderCategoryModel extends model({ ...stored("WorkOrderCategory"), creator }) {}

/** A request for maintenance work, which may become a work order. */
export class WorkRequestModel extends model({
  ...each(received<string>(), "_id", "name", "status", "createdAt", "updatedAt"),
  ...each(received<string | undefined>(), "client_location", "workorder"),
  description: received(orElse("description", "")),
  assets: referenceList("assets"),
  asset_units: referenceList("asset_units"),
  workorder_categories: field<Reference[] | undefined>(
    () => [],
    ({ workorder_categories: ids }: { workorder_categories?: string[] | null }) =>
      ids ? references(ids) : undefined,
  ),
  client: populatedClient,
  media: populatedMedia,
  priority_human: field<string | undefined>("low"),
  priority: field(0, orElse("priority", 0)),
  disabled: flag,
  creator,
}) {}

/** One comment on a document, such as a work order. */
export class CommentThreadModel extends model({
  ...each(received<string>(), "_id", "document_id", "document_type", "type_name", "createdAt"),
  ...each(received<string | null | undefined>(), "color", "localization"),
  content: received(orElse("content", "")),
  local_content: received<string>(
    (comment: { local_content?: string | null }) => comment.local_content || "",
  ),
  time: received<number>(),
  media: list<MediaWithThumbnail>(({ media_populated }: WithPopulatedMedia) =>
    mediaList(media_populated, secondOrFirst),
  ),
  creator,
}) {}

/** The definition of a field that the company added to its assets, asset units or representatives. */
export class CustomFieldModel extends model({
  ...stored("CustomField"),
  local_name: received(orElse("local_name", "")),
  disabled: received(orElse("disabled", false)),
}) {}
