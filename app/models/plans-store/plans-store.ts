import { types } from "mobx-state-tree"
import { type GroupedPlan, PlansHelper } from "../../helpers/plans-helper"
import { storeModel } from "../store-model"

type TodayPlans = Awaited<ReturnType<PlansHelper["getTodayPlans"]>>

/** Whom the representative is to visit today. */
export const PlansModel = storeModel("Plans")
  .props({ todayPlans: types.frozen<TodayPlans>([]) })
  .views((self) => ({
    get hasError() {
      return self.status === "error"
    },
    get isDone() {
      return self.status === "done"
    },
  }))
  .actions((self) => ({
    updateTodayPlans(plans: TodayPlans) {
      self.todayPlans = plans
      return plans
    },
  }))
  .actions((self) => {
    const stored = new PlansHelper()
    const following = async <Result>(work: Promise<Result>) => {
      self.setStatus("pending")
      try {
        const result = await work
        self.setStatus("done")
        return result
      } catch (error) {
        self.setStatus("error")
        throw error
      }
    }
    return {
      /** Shows the stored plan. Fails before there was one. */
      async getTodayPlans() {
        self.updateTodayPlans(await following(stored.getTodayPlans()))
      },
      /** Stores the plan of the day that begins. It shows from the next `getTodayPlans` on. */
      async setupTodayPlans(plan: object) {
        await following(stored.createOrUpdatePlans(plan as GroupedPlan)) // As the back office sends it.
      },
    }
  })
