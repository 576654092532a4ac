import { types } from "mobx-state-tree"
import { type GroupedPlan, PlansHelper } from "../../helpers/plans-helper"
import { shown } from "../extensions/shown"
import { storeModel } from "../store-model"

type TodayPlans = Awaited<ReturnType<PlansHelper["getTodayPlans"]>>

/** Whom the representative is to visit today. */
export const PlansModel = storeModel("Plans")
  .props({ todayPlans: types.frozen<TodayPlans>([]) })
  .actions((self) => ({
    updateTodayPlans(plans: TodayPlans) {
      self.todayPlans = plans
      return plans
    },
  }))
  .actions((self) => {
    const stored = new PlansHelper()
    const show = shown({
      of: ["Plans", "Trips", "Client"],
      find: () => stored.getTodayPlans(),
      show: self.updateTodayPlans,
    })
    return {
      /** Shows the stored plan. Fails before there was one. */
      getTodayPlans: () => self.following(() => show()),
      /** Stores the plan of the day that begins. */
      async setupTodayPlans(plan: object): Promise<void> {
        await self.following(() => stored.createOrUpdatePlans(plan as GroupedPlan)) // As the back office sends it.
        // A visit that runs already, such as one from before the sign-in, finds its route only now.
        const { visitStore } = self.rootStore
        const { visitClient } = visitStore.currentVisitData
        if (visitClient) await visitStore.setActiveRoute(visitClient.id)
      },
    }
  })
  .actions((self) => ({
    /** The day that runs already can be planned anew. One that hasn't begun gets its plan as it does. */
    async refreshTodayPlans(): Promise<void> {
      const { open, plan } = await self.environment.api.getStartEndOFDay()
      if (open) await self.setupTodayPlans({ ...plan })
    },
  }))
