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

/** Reads and changes the stored visit, and what the representative has chosen for it. */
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
        // Read last: the visit may end while the ended ones are read.
        const visit = await visits.getCurrentVisit()
        // `forgetVisit` notes a visit as ended before it deletes the records. The application may have ended
        // in between.
        const isOver = ended.includes(visit?.visit_id ?? "")
        if (isOver) await visits.forgetCurrentVisit(visit?.visit_id)
        const current = visit?.visit_time && !isOver ? currentVisitOf(visit) : undefined
        self.rootStore.mapStore.updateVisitStatus(current ? "in_visit" : "")
        self.updateCurrentVisitData(current ?? {})
        return current
      }),

    /** Shows the visit after a change of its jobs, as `updateCurrentVisitJobStatus` answers it. */
    updateVisitData: (visit: RecordOf<"Visit">) =>
      reporting("showing the visit's jobs", () =>
        self.markingFailure(async () => {
          const current = currentVisitOf(visit)
          const running = await visits.getCurrentVisitAsPureObject()
          // The visit may have ended while the activity was recorded.
          if (running?.visit_id === visit.visit_id) self.updateCurrentVisitData(current)
        }),
      ),

    /** The stored client of the visit. Without a visit, answers undefined and sets the status to "error". */
    async goToCurrentVisit() {
      const visit = await visits.getCurrentVisit()
      if (!visit) self.setStatus("error")
      return visit?.visit_client
    },

    /** Links the visit to the selected work order, or to none. */
    linkVisit: (mode: "link" | "unlink" = "link") =>
      reporting("linking a work order", () =>
        self.markingFailure(async (): Promise<void> => {
          const workorder = (mode === "link" && self.rootStore.serviceStore.selectedWorkOrder._id) || ""
          await visits.linkWorkOrder(workorder)
          if (self.currentVisitData.visitId)
            self.updateCurrentVisitData({ ...self.currentVisitData, workorder })
        }),
      ),

    /** Stores the route of the client's open trip. Later writes are sent with it. */
    setActiveRoute: (clientId: string) =>
      reporting("choosing the route", async () => {
        self.updateActiveRoute((await new PlansHelper().findAndSetActiveRoute(clientId)) ?? "")
      }),

    /**
     * The product lines that the representative has in common with the visited client or, without a visit,
     * with the selected one. A single common line is chosen automatically.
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

    /** Pulls the options for the feedback at the end of a visit. */
    getVisitFeedback: () =>
      reporting("fetching the feedback options", async (): Promise<void> => {
        const answer = await self.environment.api.getVisitFeedback()
        if (answer.kind === "ok") await visits.replaceVisitFeedback(answer.visitFeedback)
      }),

    getVisitFeedbackOptionsFromRealm: () =>
      reporting("reading the feedback options", async () => {
        self.updateVisitFeedbackOptions(await visits.getVisitFeedback())
      }),

    /**
     * Fetches how often the selected client, or else the visited one, was visited this month. Answers false
     * after a failure.
     */
    getFreqencyReports: async (): Promise<boolean> =>
      (await reporting("fetching the frequency report", () =>
        self.markingFailure(async () => {
          const clientId = () =>
            self.rootStore.mapStore.selectedClient?.client_id ?? self.currentVisitData.visitClient?.id
          const asked = clientId()
          // The rows from before may be about another client.
          self.updateFrequencyReports([])
          const { frequencyReports } = await self.environment.api.fetchFrequencyReports(asked)
          if (clientId() === asked) self.updateFrequencyReports(frequencyReports)
          return true
        }),
      )) ?? false,
  }
})
export type KeptVisit = Instance<typeof KeptVisit>
