import { types } from "mobx-state-tree"
import { plannedStore } from "../store-model"

/** The running visit, without fields when there is none. */
type CurrentVisit = { readonly visitId?: string; readonly is_client_disabled?: boolean }

export const VisitStoreModel = plannedStore(
  "VisitStore",
  "getVisitFromRealm",
  "getVisitFeedback",
  "getVisitFeedbackOptionsFromRealm",
)
  .props({ currentVisitData: types.frozen<CurrentVisit>({}) })
  .actions((self) => ({
    updateCurrentVisitData(visit: CurrentVisit) {
      self.currentVisitData = visit
    },
  }))
