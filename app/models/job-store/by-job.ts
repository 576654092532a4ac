import type { ValuesOf } from "../../database/engine/types"
import { written } from "../../database/records"
import { type Draft, keepOpenWork, openWork } from "../../helpers/open-work"
import { VisitHelper } from "../../helpers/visit-helper"
import { reporting } from "../../utils/failures"
import { setAndGetJobNavigationParams } from "./visit-jobs"

type Job = Partial<ReturnType<typeof setAndGetJobNavigationParams>>

/** The kinds of jobs about a product of which something is entered before all of that is sent. */
export const productJobs = { audit: 4, itemStatus: 10 } as const
/** Those about which products of a must-stock list stand on the shelf. */
export const availabilityJob = 5

/** Notes that something was entered for a job: from then on it is the job's, also when it is sent from the client's menu. */
export const beginJob = async ({ job_id }: { readonly job_id?: string | null }) => {
  if (!job_id || openWork().begunJobs?.includes(job_id)) return
  await reporting("noting that a job was begun", () =>
    written((db) => keepOpenWork(db, { begunJobs: [...(openWork(db).begunJobs ?? []), job_id] })),
  )
}

/** The jobs of the running visit that aren't done. */
const jobsToDo = async (type: number, isMeant = (_job: ValuesOf<"SavedJob">) => true) => {
  const categories = (await new VisitHelper().getJobCategoriesFromCurrentVisit()) ?? []
  return categories.flatMap((category) =>
    category.jobs
      .filter((job) => job.type === type && !job.done && isMeant(job))
      .map((job): Job => setAndGetJobNavigationParams(category, job)),
  )
}

/** Those for which something was entered. A job that was only opened stays as it was. */
const begunJobs = async (...which: Parameters<typeof jobsToDo>) => {
  const { begunJobs = [] } = openWork()
  return (await jobsToDo(...which)).filter(({ job_id }) => job_id && begunJobs.includes(job_id))
}

const questionJobs = { form_id: 3, template_id: 11 } as const

/**
 * Whoever begins a job, and sends his answers from the form or the template itself, has done it: they are gone from the job,
 * too.
 */
export const jobOfAnswers = async (open: Job, about: keyof typeof questionJobs, id: string) =>
  open.job_id ? open : ((await begunJobs(questionJobs[about])).find((job) => job[about] === id) ?? open)

/** The begun job about a must-stock list, if there is one: whoever goes on from the store check has its answers before him. */
export const jobOfList = async (mslId: string) =>
  (await begunJobs(availabilityJob, (job) => job.msl_id === mslId))[0]

export const jobsOfList = (mslId: string) => jobsToDo(availabilityJob, (job) => job.msl_id === mslId)

/**
 * Notes with its first entry for which job a draft is made, if for any. There is one draft of a kind, however its screen was
 * opened, and hours can lie between that entry and the last.
 */
export const beginDraft = (draft: Draft, job: Job) =>
  reporting("noting the job of a draft", () =>
    written((db) => keepOpenWork(db, { jobs: { ...openWork(db).jobs, [draft]: job } })),
  )

/** The job for which a draft is sent: the one that is open, or else the one for which it was begun. */
export const jobOfDraft = (draft: Draft, open: Job): Job =>
  open.job_id ? open : (openWork().jobs?.[draft] ?? open)

/**
 * What was entered about products, by the jobs of the visit for which that was done. Somebody can begin several before he
 * sends one (`open`): all sent as that one, the others would have to be done once more.
 */
export async function byJob<Row extends { readonly product: string }>(
  kind: keyof typeof productJobs,
  open: Job,
  rows: readonly Row[],
) {
  const begun = await begunJobs(productJobs[kind])
  const own = begun.find(({ job_id }) => job_id === open.job_id) ?? open
  const jobOf = ({ product }: Row) => [own, ...begun].find(({ product_id }) => product_id === product) ?? own
  return [...new Set(rows.map(jobOf))].map((job) => ({ job, rows: rows.filter((row) => jobOf(row) === job) }))
}
