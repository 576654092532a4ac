import { types } from "mobx-state-tree"
import type { ValuesOf } from "../../database/engine/types"
import { plannedStore } from "../store-model"

/** The running visit, without fields when there is none. */
type CurrentVisit = {
  readonly visitId?: string
  /** Its start in milliseconds, as text. */
  readonly visitTime?: string
  readonly visitClient?: {
    readonly id: string
    readonly name: string
    readonly tags: readonly ValuesOf<"Tag">[]
  }
  readonly visitType?: string
  readonly journeyId?: string | null
  readonly visitJobsCategories?: readonly ValuesOf<"SavedJobCategory">[]
  readonly is_client_disabled?: boolean
}

export const VisitStoreModel = plannedStore(
  "VisitStore",
  "getVisitFromRealm",
  "getVisitFeedback",
  "getVisitFeedbackOptionsFromRealm",
  "setActiveRoute",
  "updateProductLines",
  "endVisit",
)
  .props({ currentVisitData: types.frozen<CurrentVisit>({}) })
  .actions((self) => ({
    updateCurrentVisitData(visit: CurrentVisit) {
      self.currentVisitData = visit
    },
    /** Nothing when the visit can't end. */
    async generateEndVisitData(_feedbackId?: string): Promise<object | undefined> {
      return undefined
    },
  }))
