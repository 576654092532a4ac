import { type Open, plannedStore } from "../store-model"

export const StoreCheckStoreModel = plannedStore(
  "StoreCheckStore",
  "getAndSaveMsl",
  "updateJobData",
  "updateIsMslJob",
).actions(() => ({
  // The screen itself says that it is still to come.
  getMslCategoryProductsFromRealmToJobs: async (_mslId: string, open: Open): Promise<void> => open(),
}))
