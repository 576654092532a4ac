import { written } from "../database/records"

/** The before-and-after task in progress. Holds no state: make one where you need it. */
export class BeforeAfterHelper {
  /** Forgets the task with its photos. */
  clearBeforeAfterData() {
    return written((db) => db.deleteAll("BeforeAfter"))
  }
}
