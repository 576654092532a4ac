import { VisitHelper } from "../../helpers/visit-helper"
import { setAndGetJobNavigationParams } from "./visit-jobs"

type Job = Partial<ReturnType<typeof setAndGetJobNavigationParams>>

/** The kinds of jobs about a product of which something is entered before all of that is sent. */
export const productJobs = { audit: 4, itemStatus: 10 } as const

/**
 * What was entered about products, by the jobs of the visit for which that was done. Somebody can begin several before he
 * sends one (`open`): all sent as that one, the others would have to be done once more.
 */
export async function byJob<Row extends { readonly product: string }>(
  kind: keyof typeof productJobs,
  open: Job,
  rows: readonly Row[],
) {
  const categories = (await new VisitHelper().getJobCategoriesFromCurrentVisit()) ?? []
  const begun = categories.flatMap((category) =>
    category.jobs
      .filter(({ type, start_time, done }) => type === productJobs[kind] && start_time && !done)
      .map((job): Job => setAndGetJobNavigationParams(category, job)),
  )
  const own = begun.find(({ job_id }) => job_id === open.job_id) ?? open
  const jobOf = ({ product }: Row) => [own, ...begun].find(({ product_id }) => product_id === product) ?? own
  return [...new Set(rows.map(jobOf))].map((job) => ({ job, rows: rows.filter((row) => jobOf(row) === job) }))
}
