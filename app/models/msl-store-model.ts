import { types } from "mobx-state-tree"
import { translate } from "../i18n"
import { showToast } from "../utils/toast"
import { setters } from "./extensions/setters"
import { type Open, storeModel } from "./store-model"
import { activityEnvelope } from "./visit-store/activity-envelope"
import { recordActivity } from "./visit-store/record-activity"

type JobData = Readonly<Record<"job_id" | "job_category_id" | "msl_id", string | null>>
const noJob: JobData = { job_id: null, job_category_id: null, msl_id: null }

type MslActivity = Omit<Parameters<typeof recordActivity>[1], "body"> & { content: object }

/** The base of the stores that record something about the must-stock lists of a visit: all lists, or that of a job. */
export const mslStoreModel = (name: string) =>
  storeModel(name)
    .props({ isMslJob: false, jobData: types.frozen(noJob) })
    .actions((self) => ({
      ...setters(self, { updateIsMslJob: "isMslJob" }),
      updateJobData(job: Partial<JobData>) {
        self.jobData = { ...noJob, ...job }
      },
      resetJobState() {
        self.jobData = noJob
        self.isMslJob = false
      },
    }))
    .actions((self) => ({
      /** Completes once the activity is in the queue and its job is marked as done. Fails when they can't be stored. */
      async recordMslActivity({ content, ...activity }: MslActivity) {
        const { isMslJob: job, jobData } = self
        const envelope = await activityEnvelope(self.rootStore, {
          job,
          job_id: jobData.job_id ?? undefined,
          job_category_id: jobData.job_category_id ?? undefined,
        })
        await recordActivity(self.rootStore, { ...activity, body: { ...envelope, ...content, job } })
      },

      /** Opens the screen of a job with the rows of its list, or shows a message if the visit doesn't have the list. */
      openForJob<Row>(rows: readonly Row[], show: (rows: readonly Row[]) => void, open: Open) {
        if (rows.length === 0)
          return showToast(translate("storeCheckScreen.refreshCheckStore"), null, 3000, "warning")
        show(rows)
        open()
      },
    }))
