import { types } from "mobx-state-tree"
import { plannedStore } from "../store-model"

export const ServiceStoreModel = plannedStore(
  "ServiceStore",
  "getWorkOrderById",
  "getAndSaveWorkOrderRequest",
  "getWorkRequestById",
  "getAndSaveWorkOrders",
  "getWorkOrders",
  "getAndSaveCommentThreads",
  "getCommentThreadsByDocumentId",
  "getAllAndSaveServices",
)
  .props({
    tabIndex: 0,
    workOrdersFilters: types.frozen<object>({}),
    selectedWorkOrder: types.frozen<{
      readonly _id?: string
      readonly assetId?: string
      readonly assetUnitId?: string
    }>({}),
  })
  .views(() => ({ isAppliedFilters: () => false }))
