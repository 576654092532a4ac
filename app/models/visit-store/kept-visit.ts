import type { Instance } from "mobx-state-tree"
import { plainCopy } from "../../database/engine/records"
import type { RecordOf } from "../../database/engine/types"
import { ClientHelper } from "../../helpers/client-helper"
import { PlansHelper } from "../../helpers/plans-helper"
import { UserHelper } from "../../helpers/user-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import { reporting } from "../../utils/failures"
import { crossArray } from "../../utils/lists"
import { endedVisits } from "./ended-visits"
import { type CurrentVisit, currentVisitOf, VisitState } from "./visit-state"

type Lines = {
  readonly crossProductLines?: readonly RecordOf<"ProductLine">[]
  readonly selected_product_lines?: readonly string[]
}

/** The running visit as the phone keeps it, and what is chosen for it. */
export const KeptVisit = VisitState.actions((self) => {
  const visits = new VisitHelper()

  const updateProductLines = async (ids: readonly string[]): Promise<void> => {
    self.setProductLines(ids)
    await new UserHelper().addOrUpdateUserData({ selected_product_lines: ids })
  }

  return {
    updateProductLines,

    /** Shows the stored visit, or that there is none. */
    getVisitFromRealm: () =>
      reporting("showing the visit", async (): Promise<CurrentVisit | undefined> => {
        const ended = await endedVisits()
        // Read last: it may have ended while the phone looked for the others.
        const visit = await visits.getCurrentVisit()
        // A phone can die between queueing the end and forgetting the visit: it doesn't come back to life.
        const isOver = ended.includes(visit?.visit_id ?? "")
        if (isOver) await visits.forgetCurrentVisit(visit?.visit_id)
        const current = visit?.visit_time && !isOver ? currentVisitOf(visit) : undefined
        self.rootStore.mapStore.updateVisitStatus(current ? "in_visit" : "")
        self.updateCurrentVisitData(current ?? {})
        return current
      }),

    /** Shows the visit as `updateCurrentVisitJobStatus` answers it. */
    updateVisitData: (visit: RecordOf<"Visit">) =>
      reporting("showing the visit's jobs", () =>
        self.markingFailure(async () => {
          const current = currentVisitOf(visit)
          const running = await visits.getCurrentVisitAsPureObject()
          // An activity can take so long that its visit is over.
          if (running?.visit_id === visit.visit_id) self.updateCurrentVisitData(current)
        }),
      ),

    /** The stored client of the visit. Nothing, and an error as status, when there is none. */
    async goToCurrentVisit() {
      const visit = await visits.getCurrentVisit()
      if (!visit) self.setStatus("error")
      return visit?.visit_client
    },

    /** Ties the visit to the selected work order, or to none. */
    linkVisit: (mode: "link" | "unlink" = "link") =>
      reporting("linking a work order", () =>
        self.markingFailure(async (): Promise<void> => {
          const workorder = (mode === "link" && self.rootStore.serviceStore.selectedWorkOrder._id) || ""
          await visits.linkWorkOrder(workorder)
          if (self.currentVisitData.visitId)
            self.updateCurrentVisitData({ ...self.currentVisitData, workorder })
        }),
      ),

    /** Writes belong to the route of the client's open trip from now on. */
    setActiveRoute: (clientId: string) =>
      reporting("choosing the route", async () => {
        self.updateActiveRoute((await new PlansHelper().findAndSetActiveRoute(clientId)) ?? "")
      }),

    /**
     * The lines that the representative shares with the visited client or, without a visit, with the selected one. The only
     * one is chosen at once.
     */
    getAndSaveCrossProductLines: async (
      clientId = self.currentVisitData.visitClient?.id ??
        self.rootStore.mapStore.selectedClient?.client_id ??
        "",
    ): Promise<Lines> =>
      (await reporting("comparing product lines", async (): Promise<Lines> => {
        const { lines, selected_product_lines = [] } = await new UserHelper().getUser()
        const client = await new ClientHelper().getRealmClientById(clientId)
        const crossProductLines = plainCopy(crossArray(lines, client.lines, "_id"))
        const [only, ...others] = crossProductLines
        await updateProductLines(only && others.length === 0 ? [only._id] : selected_product_lines)
        self.updateCrossProductLines(crossProductLines)
        return { crossProductLines, selected_product_lines }
      })) ?? {},

    /** Asks the back office what can be said of a visit at its end. */
    getVisitFeedback: () =>
      reporting("fetching the feedback options", async (): Promise<void> => {
        const answer = await self.environment.api.getVisitFeedback()
        if (answer.kind === "ok") await visits.replaceVisitFeedback(answer.visitFeedback)
      }),

    getVisitFeedbackOptionsFromRealm: () =>
      reporting("reading the feedback options", async () => {
        self.updateVisitFeedbackOptions(await visits.getVisitFeedback())
      }),

    /** How often the selected client, or the one who is visited, was visited this month. Answers whether that is known now. */
    getFreqencyReports: async (): Promise<boolean> =>
      (await reporting("fetching the frequency report", () =>
        self.markingFailure(async () => {
          const clientId = () =>
            self.rootStore.mapStore.selectedClient?.client_id ?? self.currentVisitData.visitClient?.id
          const asked = clientId()
          // Rows of another client would pass for his.
          self.updateFrequencyReports([])
          const { frequencyReports } = await self.environment.api.fetchFrequencyReports(asked)
          if (clientId() === asked) self.updateFrequencyReports(frequencyReports)
          return true
        }),
      )) ?? false,
  }
})
export type KeptVisit = Instance<typeof KeptVisit>
