import { compareStructural } from "mobx"
import { types } from "mobx-state-tree"
import type { LocalQuery } from "../../helpers/local-query"
import type { ServiceHelper } from "../../helpers/service-helper"
import type { WorkOrderRow } from "../../helpers/service-lists"
import type { UnsentRecord } from "../../helpers/unsent-records"
import type { MediaWithThumbnail } from "../../services/api/models/media"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"
import { initFilter, initSeenKeys, type SeenKeys, type WorkOrderFilter } from "./work-orders"

type Found<Read extends keyof ServiceHelper> = ServiceHelper[Read] extends (
  ...given: never[]
) => Promise<infer Result>
  ? Result
  : never
export type AssetRow = Found<"getAssetsFromRealm">[number]
export type AssetUnitRow = Found<"getAssetUnitsFromRealm">[number]
export type ClientLocationRow = Found<"getClientLocationsFromRealm">[number]
export type WorkRequestRow = Found<"getWorkRequestsFromRealm">[number]
/** Why the back office refused something that was created on this phone, if it did. */
type Refusable = { readonly refusal?: string }
export type Comment = Found<"getCommentThreads">[number] & Refusable

/** An open record, or an empty object. Check its `_id`: other keys can stay after it is closed. */
type Open<Item> = Partial<Item>

type Linked = readonly { readonly _id: string; readonly name: string; readonly local_name?: string | null }[]
/** The open work order, in the same form whether it comes from the phone or from the back office. */
export type OpenWorkOrder = Open<{
  readonly _id: string
  readonly disabled: boolean | null
  readonly name: string
  readonly local_name: string | null
  readonly description: string | null
  readonly status: string
  readonly priority_human: string
  readonly start_date: number | null
  readonly due_date: number | null
  readonly createdAt: Date | null
  readonly creator: { readonly _id?: string | null; readonly name?: string | null }
  readonly client: { readonly _id?: string; readonly name?: string }
  /** Without an `_id` if the order has no location. */
  readonly client_location: { readonly _id?: string; readonly name: string }
  readonly assets: Linked
  readonly asset_units: Linked
  readonly assigned_to: Linked
  readonly forms: Linked
  readonly workorder_categories: Linked
  readonly media: readonly MediaWithThumbnail[]

  /** The machine or unit of the order that is being looked at: new documents refer to it. */
  readonly assetId: string
  readonly assetUnitId: string
}>

/** An order in the calendar. A planned one stands for work that is due on another day. */
export type CalendarEntry = WorkOrderRow & { readonly isPlanned?: true }
export type Dot = { readonly key: string; readonly color: string; readonly selectedDotColor?: string }
export type DayMark = {
  readonly dots: readonly Dot[]
  readonly selected?: true
  readonly marked?: true
  readonly selectedColor?: string
  readonly dotColor?: string
}

const list = <Item>() => types.frozen<readonly Item[]>([])
const record = <Item extends object>() => types.frozen<Open<Item>>({})

export const ServiceState = storeModel("ServiceStore")
  .props({
    assets: list<AssetRow>(),
    assetTypes: list<Found<"getAssetTypesFromRealm">[number]>(),
    assetUnits: list<AssetUnitRow>(),
    clientLocations: list<ClientLocationRow>(),
    clientContacts: list<Found<"getClientContactsFromRealm">[number]>(),
    workOrders: list<WorkOrderRow>(),
    workRequests: list<WorkRequestRow>(),
    workOrderCategories: list<Found<"getWorkOrderCategoriesFromRealm">[number]>(),
    /** What was created on this phone and still waits to be sent. */
    unsentRecords: list<UnsentRecord & Refusable>(),
    customFields: list<Found<"getCustomFieldsFromRealm">[number]>(),
    /** The comments on the open work order, the newest first. */
    commentThreads: list<Comment>(),

    selectedAsset: record<Found<"getAssetById">>(),
    selectedAssetUnit: record<Found<"getAssetUnitById">>(),
    selectedClientLocation: record<Found<"getClientLocationById">>(),
    selectedWorkOrder: types.frozen<OpenWorkOrder>({}),
    selectedWorkRequest: record<Found<"getWorkRequestById">>(),

    /** The calendar, by days such as "2025-03-09". */
    groupByWorkOrders: types.frozen<{ readonly [day: string]: readonly CalendarEntry[] }>({}),
    workOrdersMarkedDates: types.frozen<{ readonly [day: string]: DayMark }>({}),

    /** Which work orders show: 0 those to do, 1 the done ones. */
    tabIndex: 0,
    /** Which requests show: 0 pending, 1 rejected, 2 approved ones. */
    requestsTabIndex: 0,

    workOrdersFilters: types.frozen<WorkOrderFilter>(initFilter),
    workOrdersSeenKeys: types.frozen<SeenKeys>(initSeenKeys),
    /** The ids of the work orders that the back office has found for the filter. */
    workOrderIds: list<string>(),
    workRequestsFilters: types.frozen<{ readonly [key: string]: readonly string[] }>({}),
    workRequestsSeenKeys: types.frozen<SeenKeys>({}),
    /** The same filter as queries of the local database; empty while none is applied. */
    workRequestStringFilters: list<LocalQuery>(),

    isUpdatingWorkOrderStatus: false,
    /** How much of the picture that goes with a comment is uploaded. */
    imageProgress: types.frozen({ progress: 0, done: false }),
    counterToUpdateUi: 0,
  })
  .volatile(() => ({
    /** Comments that were half written when another work order was opened, by the ids of the user and the order. */
    halfWritten: new Map<string, string>(),
  }))
  .views((self) => ({
    /** The open work order, for what is done at a client; empty if the order belongs to another client. */
    orderAt(clientId: string): OpenWorkOrder {
      const { client } = self.selectedWorkOrder
      return client?._id && client._id !== clientId ? {} : self.selectedWorkOrder
    },
    isAppliedFilters: () => !compareStructural(self.workOrdersFilters, initFilter),
  }))
  .actions((self) =>
    setters(self, {
      updateAssets: "assets",
      updateSelectedAsset: "selectedAsset",
      updateSelectedAssetUnit: "selectedAssetUnit",
      updateSelectedWorkOrder: "selectedWorkOrder",
      updateSelectedWorkRequest: "selectedWorkRequest",
      updateAssetTypes: "assetTypes",
      updateAssetUnits: "assetUnits",
      updateClientLocations: "clientLocations",
      updateClientContacts: "clientContacts",
      updateWorkOrders: "workOrders",
      updateGroupByWorkOrder: "groupByWorkOrders",
      updateWorkRequests: "workRequests",
      updateSelectedClientLocation: "selectedClientLocation",
      updateCommentThreads: "commentThreads",
      updateWorkOrderCategories: "workOrderCategories",
      updateTabIndex: "tabIndex",
      updateRequestsTabIndex: "requestsTabIndex",
      updateWorkOrdersSeenKeys: "workOrdersSeenKeys",
      updateWorkRequestsFilters: "workRequestsFilters",
      updateWorkRequestsSeenKeys: "workRequestsSeenKeys",
      updateWorkOrdersMarkedDates: "workOrdersMarkedDates",
      updateWorkOrderIds: "workOrderIds",
      setIsUpdatingWorkOrderStatus: "isUpdatingWorkOrderStatus",
      updateWorkRequestStringFilters: "workRequestStringFilters",
      updateUnsentRecords: "unsentRecords",
      updateCustomFields: "customFields",
    }),
  )
  .actions((self) => ({
    updateWorkOrdersFilters(filter: WorkOrderFilter) {
      // The ids found for the former filter don't fit this one.
      if (!compareStructural(filter, self.workOrdersFilters)) self.workOrderIds = []
      self.workOrdersFilters = filter
    },
    addOrUpdateSelectedWorkOrder(changes: OpenWorkOrder) {
      self.selectedWorkOrder = { ...self.selectedWorkOrder, ...changes }
    },
    updateCounterUI() {
      self.counterToUpdateUi++
    },
    updateImageProgress(progress: number, done: boolean) {
      self.imageProgress = { progress, done }
    },
    resetStore() {
      self.selectedWorkOrder = {}
      self.commentThreads = []
      self.imageProgress = { progress: 0, done: false }
    },
  }))
