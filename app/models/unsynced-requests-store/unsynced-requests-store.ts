import { plannedStore } from "../store-model"

export const UnsyncedRequestsStoreModel = plannedStore(
  "UnsyncedRequestsStore",
  "getUnsyncedRequestsFromRealm",
)
