import type { Database, RecordOf, ValuesOf } from "../database/engine/types"
import { database, written } from "../database/records"
import { missing } from "../utils/missing"
import { attempt } from "./attempt"
import { isWritten } from "./is-written"

/** The jobs that were opened or done. */
export const jobsWithProgress = (db: Database) =>
  db
    .select("SavedJob", ["_id", "start_time", "done"], "done == true OR start_time != null")
    .map(({ _id, start_time, done }) => ({ _id, start_time, done }))

/** The jobs of the running visit, with their progress. Holds no state: make one where you need it. */
export class SavedJobHelper {
  /** When the job was first opened, in milliseconds as text: null when it never was, 0 when there is no such job. */
  getStartTimeForJob(jobId: string) {
    return attempt(() => {
      const job = database().get("SavedJob", jobId)
      return job ? job.start_time : 0
    }, 0)
  }

  /** Keeps the first start time when a job is opened again. */
  addStartTimeToSavedJob(start_time: string, _id: string) {
    return isWritten((db) => {
      const job = db.get("SavedJob", _id)
      if (!job) throw missing("job of the visit")
      if (!job.start_time) db.save("SavedJob", { _id, start_time })
    })
  }

  getRealmJobById(jobId: string): Promise<Partial<RecordOf<"SavedJob">>> {
    return attempt(() => database().get("SavedJob", jobId) ?? {}, {})
  }

  addNewJob(job: ValuesOf<"SavedJob"> & { readonly _id: string }) {
    return attempt(async () => {
      await written((db) => db.save("SavedJob", job))
      return this.getRealmJobById(job._id)
    }, false)
  }

  deleteJob(jobId: string) {
    return isWritten((db) => db.delete("SavedJob", jobId))
  }

  delete() {
    return isWritten((db) => db.deleteAll("SavedJob"))
  }

  getJobsThatHaveDoneOrDurationIds() {
    return attempt(() => jobsWithProgress(database()), undefined)
  }
}
