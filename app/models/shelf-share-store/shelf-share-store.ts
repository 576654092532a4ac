import { type Open, plannedStore } from "../store-model"

export const ShelfShareModel = plannedStore("ShelfShare", "updateJobData", "updateIsMslJob").actions(() => ({
  // The screen itself says that it is still to come.
  getShelfSharesToJobs: async (_mslId: string, open: Open): Promise<void> => open(),
}))
