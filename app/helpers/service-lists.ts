import { plainCopy } from "../database/engine/records"
import type { RecordOf, SchemaName } from "../database/engine/types"
import { database } from "../database/records"
import type { LocalQuery } from "./local-query"

/** The records of a list, with only the fields that it shows. */
const select = <Name extends SchemaName, Field extends keyof RecordOf<Name> & string>(
  schemaName: Name,
  fields: readonly Field[],
  queries: readonly LocalQuery[],
) =>
  queries.reduce(
    (list, query) => {
      const [text, ...values] = typeof query === "string" ? [query] : query
      return list.filtered(text, ...values)
    },
    database().select(schemaName, fields),
  )

type Named = "Asset" | "AssetUnit" | "ClientLocation" | "WorkOrder" | "WorkRequest"
/**
 * The whole record of a row, for its linked records. Of thousands of rows, only those on the screen need it.
 */
const whole = <Name extends Named>(schemaName: Name, { _id }: { readonly _id: string }) =>
  database().get(schemaName, _id)

type Media = Partial<RecordOf<"MediaStorage">>
type Pictured = { readonly cover_photo?: Media | null; readonly media: readonly Media[] }
/** The thumbnail that lists show for a record. */
const coverOf = (record: Pictured | undefined) =>
  record?.cover_photo?.thumbnail?.publicUrl ?? record?.media[0]?.thumbnail?.publicUrl

export const nameOf = <Id, Name>({ _id, name }: { readonly _id: Id; readonly name: Name }) => ({ _id, name })

type Client = { readonly _id?: string; readonly name?: string; readonly client_code?: string }
/** The fields of a client that other records hold. */
export const clientOf = ({ client }: { readonly client: object }) => {
  const { _id, name, client_code }: Client = client
  return { _id, name, client_code }
}

const assetTexts = [
  "barcode",
  "description",
  "manufacturer",
  "model",
  "year",
  "creator",
  "createdAt",
] as const
const contactTexts = ["phone1", "phone2", "email", "title", "extra_info"] as const
const orderFields = ["disabled", "name", "local_name", "client_location", "client", "status"] as const
const orderTimes = ["due_date", "priority_human", "start_date", "build", "createdAt"] as const
const commentTexts = ["content", "document_id", "document_type", "local_content", "type_name"] as const
const commentMarks = ["time", "color", "localization", "createdAt", "creator", "media"] as const

type OrderFields = Pick<
  RecordOf<"WorkOrder">,
  "_id" | (typeof orderFields)[number] | (typeof orderTimes)[number]
>
/** A work order in a list of thousands: holds what a row shows, and reads the rest when it is accessed. */
export class WorkOrderRow {
  readonly _id
  readonly disabled
  readonly name
  readonly local_name
  readonly client_location
  readonly due_date
  readonly priority_human
  readonly start_date
  readonly status
  readonly build
  readonly createdAt
  readonly client

  constructor(order: Omit<OrderFields, "client"> & { readonly client: object }) {
    this._id = order._id
    this.disabled = order.disabled
    this.name = order.name
    this.local_name = order.local_name
    this.client_location = order.client_location
    this.due_date = order.due_date
    this.priority_human = order.priority_human
    this.start_date = order.start_date
    this.status = order.status
    this.build = order.build
    this.createdAt = order.createdAt
    this.client = nameOf(clientOf(order))
  }

  get asset_units() {
    return whole("WorkOrder", this)?.asset_units ?? []
  }
  get assets() {
    return whole("WorkOrder", this)?.assets ?? []
  }
  get assigned_to() {
    return whole("WorkOrder", this)?.assigned_to ?? []
  }
  get workorder_categories() {
    return whole("WorkOrder", this)?.workorder_categories ?? []
  }
  get creator() {
    return { name: whole("WorkOrder", this)?.creator?.name }
  }
  get cover_photo() {
    return coverOf(whole("WorkOrder", this))
  }
}

const waitingComments = () =>
  select("UnSynced", ["sync_id"], ['type = "comments-thread"']).map(({ sync_id }) => sync_id)

/** The lists of maintenance. Without a query they hold all records, also disabled ones. */
export class ServiceLists {
  async getAssetsFromRealm(...queries: LocalQuery[]) {
    return select("Asset", ["_id", "name", "local_name", ...assetTexts], queries).map((asset) => ({
      ...asset,
      get location() {
        const location = whole("Asset", asset)?.location
        return location ? nameOf(location) : null
      },
      get cover_photo() {
        return coverOf(whole("Asset", asset))
      },
    }))
  }

  /** For pickers, which also show the sites. The first access to a site reads those of all assets at once. */
  async getAssetOffers(...queries: LocalQuery[]) {
    return select("Asset", ["_id", "name", "local_name", "barcode", "location"], queries).slice()
  }

  async getAssetTypesFromRealm(...queries: LocalQuery[]) {
    return select("AssetType", ["_id", "name", "local_name", "color"], queries).slice()
  }

  async getAssetUnitsFromRealm(...queries: LocalQuery[]) {
    const fields = ["_id", "name", "local_name", "description", "serial_nu"] as const
    return select("AssetUnit", fields, queries).map((unit) => ({
      ...unit,
      get asset() {
        return plainCopy(whole("AssetUnit", unit)?.asset ?? null)
      },
      get cover_photo() {
        return coverOf(whole("AssetUnit", unit))
      },
    }))
  }

  async getClientLocationsFromRealm(...queries: LocalQuery[]) {
    const fields = ["_id", "name", "description", "client", "address"] as const
    return select("ClientLocation", fields, queries).map((location) => ({
      ...location,
      client: clientOf(location),
      get cover_photo() {
        return coverOf(whole("ClientLocation", location))
      },
    }))
  }

  async getClientContactsFromRealm() {
    return select("ClientContact", ["_id", "name", "local_name", ...contactTexts], []).slice()
  }

  /** The latest changes first, unless a query wants another order. */
  async getWorkOrdersFromRealm(...queries: LocalQuery[]) {
    const latestFirst = ["SORT(updatedAt DESC)", ...queries]
    return select("WorkOrder", ["_id", ...orderFields, ...orderTimes], latestFirst)
      .slice()
      .map((order) => new WorkOrderRow(order))
  }

  async getCommentThreads(...queries: LocalQuery[]) {
    const comments = select("CommentThread", ["_id", ...commentTexts, ...commentMarks], queries)
    const waiting = waitingComments()
    return comments
      .map(({ creator, ...comment }) => ({
        ...comment,
        creator: creator && { _id: creator._id, name: creator.name, type: creator.type },
        isWaiting: waiting.includes(comment._id),
      }))
      .map(plainCopy)
  }

  /**
   * The ids of comments that were written on this phone and sent. Until a pull brings them, they are stored
   * under the ids of their writes.
   */
  async getSentComments() {
    const own = select("CommentThread", ["_id"], ['_id CONTAINS "-"']).map(({ _id }) => _id)
    const waiting = waitingComments()
    return own.filter((_id) => !waiting.includes(_id))
  }

  async getWorkRequestsFromRealm(...queries: LocalQuery[]) {
    return select("WorkRequest", ["_id", "name", "priority_human"], queries).map((request) => ({
      ...request,
      get cover_photo() {
        const record = whole("WorkRequest", request)
        return coverOf(record) ?? record?.media[0]?.publicUrl
      },
    }))
  }

  async getWorkOrderCategoriesFromRealm(...queries: LocalQuery[]) {
    return select("WorkOrderCategory", ["_id", "name", "local_name"], queries).slice()
  }

  /** The fields that a company added to the records of a module, such as "rep" or "asset". */
  async getCustomFieldsFromRealm(module: string) {
    const fields = ["_id", "name", "local_name", "module", "key", "type", "disabled"] as const
    return select("CustomField", fields, [["module = $0 AND disabled != true", module]]).slice()
  }
}
