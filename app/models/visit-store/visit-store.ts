import { activityEnvelope, photoEnvelope } from "./activity-envelope"
import { KeptVisit } from "./kept-visit"
import { visitCall } from "./visit-call"
import { visitEnd } from "./visit-end"
import { visitStart } from "./visit-start"

/** The representative's visit to a client, from its start to its end. Activities are recorded for it. */
export const VisitStoreModel = KeptVisit.actions(visitStart)
  .actions(visitEnd)
  .actions(visitCall)
  .actions((self) => ({
    activityEnvelope: (job?: Parameters<typeof activityEnvelope>[1]) => activityEnvelope(self.rootStore, job),
    photoEnvelope: (job?: Parameters<typeof photoEnvelope>[1]) => photoEnvelope(self.rootStore, job),
  }))
