import { types } from "mobx-state-tree"
import { type GroupedPlan, PlansHelper } from "../../helpers/plans-helper"
import { shown } from "../extensions/shown"
import { storeModel } from "../store-model"

type TodayPlans = Awaited<ReturnType<PlansHelper["getTodayPlans"]>>

/** The clients whom the representative should visit today. */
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
      /** Shows the stored plan. Fails if there is none yet. */
      getTodayPlans: () => self.following(() => show()),
      /** Stores the plan of the day that begins. */
      async setupTodayPlans(plan: object): Promise<void> {
        await self.following(() => stored.createOrUpdatePlans(plan as GroupedPlan)) // As the back office sends it.
        // A visit that is already running, such as one from before the sign-in, gets its route only now.
        const { visitStore } = self.rootStore
        const { visitClient } = visitStore.currentVisitData
        if (visitClient) await visitStore.setActiveRoute(visitClient.id)
      },
    }
  })
  .actions((self) => ({
    /** Fetches the plan of the running day again. A day that hasn't begun gets its plan when it begins. */
    async refreshTodayPlans(): Promise<void> {
      const { open, plan } = await self.environment.api.getStartEndOFDay()
      if (open) await self.setupTodayPlans({ ...plan })
    },
  }))
