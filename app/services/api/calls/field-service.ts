import {
  AssetModel,
  AssetTypeModel,
  AssetUnitModel,
  ClientContactModel,
  ClientLocationModel,
  CommentThreadModel,
  CustomFieldModel,
  WorkOrderCategoryModel,
  WorkOrderModel,
  WorkRequestModel,
} from "../models/field-service"
import { coverPhoto, firstOrNone, mediaList, type ReceivedMedia } from "../models/media"
import { call, list, ok, type Progress, rethrowWrapped, returnKind, throwKind, throwMessage } from "../runner"
import { CURRENT_USER_ID } from "../transport/addresses"

/** Query values of a single call, such as the mark of a pull. They override those of the row. */
type Query = Readonly<Record<string, unknown>>

const timeout = 120_000
const pictures = ["media", "cover_photo"]

/** A list of all records in use. */
const enabled = (path: string, populatedKeys?: string[]) => (progress?: Progress) => ({
  path,
  query: { page: 1, per_page: 50, disabled: false, populatedKeys },
  timeout,
  progress,
})
/** A list that the caller may narrow. */
const filtered =
  (path: string, populatedKeys?: string[], perPage = 50) =>
  (query: Query = {}, progress?: Progress) => ({
    path,
    query: { page: 1, per_page: perPage, populatedKeys, ...query },
    timeout,
    progress,
  })
const failingWith = (problem: string) => ({ onProblem: throwMessage(problem), onError: rethrowWrapped })

type Reference = { _id: string; name: string }
type ReceivedWorkOrder = {
  _id: string
  disabled: boolean
  name: string
  local_name?: string
  description?: string
  status: string
  priority_human?: string
  client_location?: string
  due_date?: number | null
  start_date?: number | null
  createdAt: string
  assigned_to: string[]
  assigned_to_populated?: Reference[] | null
  creator: { _id: string; type: string; name: string }
  client_populated?: Record<string, unknown> | null
  assets_populated?: Reference[] | null
  asset_units_populated?: Reference[] | null
  workorder_categories_populated?: Reference[] | null
  forms_populated?: Reference[] | null
  media_populated?: ReceivedMedia[] | null
  cover_photo_populated?: ReceivedMedia | null
}
/** A work order with the records that it refers to, for its own screen. */
const workOrderDetails = (order: ReceivedWorkOrder) => ({
  _id: order._id,
  disabled: order.disabled,
  name: order.name,
  local_name: order.local_name,
  description: order.description,
  status: order.status,
  priority_human: order.priority_human,
  client_location: order.client_location,
  due_date: order.due_date,
  start_date: order.start_date || 0,
  createdAt: order.createdAt,
  assigned_to: order.assigned_to_populated ?? order.assigned_to.map((_id) => ({ _id, name: "" })),
  creator: { _id: order.creator._id, type: order.creator.type, name: order.creator.name },
  client: order.client_populated ?? {},
  assets: order.assets_populated ?? [],
  asset_units: order.asset_units_populated ?? [],
  workorder_categories: order.workorder_categories_populated ?? [],
  forms: order.forms_populated ?? [],
  media: mediaList(order.media_populated, firstOrNone),
  cover_photo: coverPhoto(order.cover_photo_populated),
})

/** What the back office answers to a record that it saved. */
type Saved = { _id: string } & Record<string, unknown>

const post = (path: string) => (body: object) => ({ method: "post" as const, path, body })

/** Assets, the sites of clients, work orders and their comments. */
export const fieldServiceCalls = {
  fetchAssets: list({
    request: enabled("/asset", pictures),
    item: (asset: object) => AssetModel.from(asset),
    answer: (assets) => ok({ assets }),
    ...failingWith("Error in response fetch Assets"),
  }),
  fetchAssetTypes: list({
    request: enabled("/asset-type"),
    item: (type: object) => AssetTypeModel.from(type),
    answer: (assetTypes) => ok({ assetTypes }),
    ...failingWith("Error in response fetch Asset types"),
  }),
  fetchAssetUnits: list({
    request: enabled("/asset-unit", pictures),
    item: (unit: object) => AssetUnitModel.from(unit),
    answer: (assetUnits) => ok({ assetUnits }),
    ...failingWith("Error in response fetch Asset units"),
  }),
  fetchClientLocations: list({
    request: enabled("/client-location", ["client", ...pictures]),
    item: (location: object) => ClientLocationModel.from(location),
    answer: (clientLocations) => ok({ clientLocations }),
    ...failingWith("Error in response fetch client locations"),
  }),
  fetchClientContacts: list({
    request: enabled("/client-contact"),
    item: (contact: object) => ClientContactModel.from(contact),
    answer: (clientContacts) => ok({ clientContacts }),
    ...failingWith("Error in response fetch client contacts"),
  }),
  fetchWorkOrders: list({
    request: filtered("/workorder?assignedToMe=true", ["client", "forms", ...pictures]),
    item: (order: object) => WorkOrderModel.from(order),
    answer: (workOrders) => ok({ workOrders, ids: workOrders.map(({ _id }) => _id) }),
    ...failingWith("Error in response fetch workorders"),
  }),
  fetchCommentThreads: list({
    request: filtered("/comments-thread?assignedToMe=true", ["media"], 100),
    item: (comment: object) => CommentThreadModel.from(comment),
    answer: (commentThreads) => ok({ commentThreads }),
    ...failingWith("Error in response fetch comment threads"),
  }),
  fetchWorkRequests: list({
    request: filtered(`/workorder-request?creator._id=${CURRENT_USER_ID}`, ["client", "media"]),
    item: (request: object) => WorkRequestModel.from(request),
    answer: (workRequests) => ok({ workRequests }),
    ...failingWith("Error in response fetch workorder requests"),
  }),
  fetchWorkOrderCategories: list({
    request: filtered("/workorder-category"),
    item: (category: object) => WorkOrderCategoryModel.from(category),
    answer: (workOrderCategories) => ok({ workOrderCategories }),
    ...failingWith("Error in response fetch WorkOrder Categories"),
  }),
  fetchCustomFields: list({
    request: () => ({
      path: "/customfields",
      query: { page: 1, per_page: 200, disabled: false, module: ["asset", "asset-unit", "rep"] },
      timeout,
      laterTimeout: null,
    }),
    item: (definition: object) => CustomFieldModel.from(definition),
    answer: (customFields) => ok({ customFields }),
    onProblem: throwKind,
    onError: rethrowWrapped,
  }),

  fetchWorkOrderById: call({
    request: (id: string) => ({
      path: `/workorder/${id}`,
      query: {
        populatedKeys: [
          "client",
          "forms",
          ...pictures,
          "asset_units",
          "assets",
          "workorder_categories",
          "assigned_to",
        ],
      },
      timeout,
    }),
    answer: (order: ReceivedWorkOrder) => ok({ workOrder: workOrderDetails(order) }),
    ...failingWith("Error in response fetch workorder by id"),
  }),
  fetchWorkRequestById: call({
    request: (id: string) => ({
      path: `/workorder-request/${id}`,
      query: { populatedKeys: ["client", "media"] },
      timeout,
    }),
    answer: (request: object) => ok({ workRequest: WorkRequestModel.from(request) }),
    ...failingWith("Error in response fetch work request requests"),
  }),

  updateWorkOrder: call({
    request: (id: string, changes: object) => ({
      method: "put",
      path: `/workorder/${id}`,
      body: changes,
      timeout,
    }),
    onProblem: throwKind,
  }),
  addCommentThread: call({
    request: post("/comments-thread"),
    answer: (commentThread: Saved) => ok({ commentThread }),
    onProblem: returnKind,
  }),
  addWorkOrder: call({
    request: post("/workorder"),
    answer: (workOrder: Saved) => ok({ workOrder }),
  }),
  addWorkOrderRequest: call({
    request: post("/workorder-request"),
    answer: (workOrderRequest: Saved) => ok({ workOrderRequest }),
  }),
  updateWorkOrderRequest: call({
    request: (id: string, changes: object) => ({
      method: "put",
      path: `/workorder-request/${id}`,
      body: changes,
    }),
  }),
  addAsset: call({
    request: post("/asset"),
    answer: (asset: Saved) => ok({ asset }),
  }),
}
