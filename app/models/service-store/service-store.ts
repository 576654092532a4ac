import { decisionOn } from "./decisions"
import { firstPull, pulls } from "./pulls"
import { reads } from "./reads"
import { selections } from "./selections"
import { ServiceState } from "./state"
import { writes } from "./writes"

/** Maintenance: what a technician has to do, and where. */
export const ServiceStoreModel = ServiceState.actions(reads)
  .actions(selections)
  .actions(pulls)
  .actions(firstPull)
  .actions(writes)
  .views(() => ({ decisionOn }))
