import { plannedStore } from "../store-model"

export const SynchronizationStoreModel = plannedStore(
  "SynchronizationStore",
  "syncAllData",
  "getAndSaveCurrentVisitData",
  "syncUnsycedRequests",
  "updateCountOfUnsyncedRequests",
)
  .props({ countOfUnsyncedRequests: 0, syncing: false })
  .actions(() => ({ listenToRealmChanges() {} }))
