import { type Open, plannedStore } from "../store-model"

export const MslDisplayModel = plannedStore("MslDisplay", "updateJobData", "updateIsMslJob").actions(() => ({
  // The screen itself says that it is still to come.
  getSecondaryDisplaysForJobs: async (_mslId: string, open: Open): Promise<void> => open(),
  getCheckoutDisplaysForJobs: async (_mslId: string, open: Open): Promise<void> => open(),
}))
