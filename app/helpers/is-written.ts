import type { Database } from "../database/engine/types"
import { written } from "../database/records"
import { attempt } from "./attempt"

/** Runs the work as one transaction. Answers whether it holds, for callers to whom a failure is as good as "no". */
export const isWritten = (work: (db: Database) => unknown) =>
  attempt(async () => {
    await written(work)
    return true
  }, false)
