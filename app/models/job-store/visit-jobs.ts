import { plainCopy } from "../../database/engine/records"
import type { RecordOf, ValuesOf } from "../../database/engine/types"

const jobOptions = ["No_Jobs", "AssignedJobs", "Client_Jobs"] as const

/** Whose jobs a representative gets in a visit. */
export const getJobOption = (option?: number | null) => jobOptions[option ?? 0] ?? "No_Jobs"

type WithJobs = { readonly job_category?: readonly ValuesOf<"JobCategory">[] | null }
type Representative = WithJobs & { readonly job_option?: number | null }

/** The jobs of a new visit, none of them done. */
export const getSavedJobsCategoriesForStart = (
  client: WithJobs | null | undefined,
  representative: Representative,
): ValuesOf<"SavedJobCategory">[] => {
  const sources = { No_Jobs: undefined, AssignedJobs: representative, Client_Jobs: client }
  const categories = sources[getJobOption(representative.job_option)]?.job_category ?? []
  return categories.map(({ _id, en_name, ar_name, jobs }) => ({
    _id,
    name: en_name || ar_name || "",
    jobs: jobs?.map((job) => ({
      _id: job._id,
      description: job.description,
      is_required: job.is_required,
      order: job.order,
      product_id: job.product_id,
      form_id: job.form_id,
      msl_id: job.msl_id,
      template_id: job.template_id,
      type: job.type,
      tag: job.tag?._id ?? null,
      done: false,
    })),
  }))
}

type SavedJob = ValuesOf<"SavedJob">

/** The parameters with which the screen of a job is opened. */
export const setAndGetJobNavigationParams = (category: ValuesOf<"SavedJobCategory">, job: SavedJob) => ({
  job: true,
  job_id: job._id,
  job_category_id: category._id,
  product_id: job.product_id,
  form_id: job.form_id,
  template_id: job.template_id,
  tagObject: job.tagObject,
})

type JobParams = Partial<ReturnType<typeof setAndGetJobNavigationParams>>

/** Reads the parameters of a screen: its job in the visit, if any, and what that job is about. */
export const getJobNavigationParams = ({ params }: { readonly params?: object }) => {
  const { job = false, job_id, job_category_id, product_id, form_id, tagObject }: JobParams = params ?? {}
  return { request: { job, job_id, job_category_id }, dynamic: { product_id, form_id, tag: tagObject } }
}

export const convertRealmSavedJobsCategories = (categories: readonly RecordOf<"SavedJobCategory">[]) =>
  plainCopy(categories)

export const convertRealmJobsCategories = (categories: readonly RecordOf<"JobCategory">[]) =>
  plainCopy(categories)

/** Removes from `jobs` itself those that aren't in `fresh`. */
export const syncRemovedJobs = <Job extends SavedJob>(jobs: Job[], fresh: readonly SavedJob[]) => {
  const known = new Set(fresh.map(({ _id }) => _id))
  jobs.splice(0, jobs.length, ...jobs.filter(({ _id }) => known.has(_id)))
  return jobs
}
