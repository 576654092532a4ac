import type { RecordOf, ValuesOf } from "../database/engine/types"
import { database, written } from "../database/records"
import { missing } from "../utils/missing"
import { attempt } from "./attempt"
import { isWritten } from "./is-written"

/** The job categories of the running visit. Holds no state: make one where you need it. */
export class SavedJobCategoryHelper {
  getJobCategories() {
    return attempt(() => database().list("SavedJobCategory").toArray(), [])
  }

  addNewJobCategory(
    category: ValuesOf<"SavedJobCategory"> & { readonly _id: string },
  ): Promise<Partial<RecordOf<"SavedJobCategory">>> {
    return attempt(async () => {
      await written((db) => db.save("SavedJobCategory", category))
      return database().get("SavedJobCategory", category._id) ?? {}
    }, {})
  }

  addNewJobCategoryById(categoryId: string, job: ValuesOf<"SavedJob">) {
    return isWritten((db) => {
      const category = db.get("SavedJobCategory", categoryId)
      if (!category) throw missing("job category of the visit")
      db.save("SavedJobCategory", { _id: categoryId, jobs: [...category.jobs, job] })
    })
  }

  deleteJobCategoryById(categoryId: string) {
    return isWritten((db) => db.delete("SavedJobCategory", categoryId))
  }

  delete() {
    return isWritten((db) => db.deleteAll("SavedJobCategory"))
  }
}
