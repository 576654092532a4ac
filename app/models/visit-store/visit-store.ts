import type { getJobNavigationParams } from "../../utils/visit-jobs"
import { activityEnvelope } from "./activity-envelope"
import { KeptVisit } from "./kept-visit"
import { visitCall } from "./visit-call"
import { visitEnd } from "./visit-end"
import { visitStart } from "./visit-start"

/** The visit: the representative is with a client, and everything that he does there belongs to it. */
export const VisitStoreModel = KeptVisit.actions(visitStart)
  .actions(visitEnd)
  .actions(visitCall)
  .actions((self) => ({
    activityEnvelope: (job?: Partial<ReturnType<typeof getJobNavigationParams>["request"]>) =>
      activityEnvelope(self.rootStore, job),
  }))
