import type { Database } from "../database/engine/types"
import { written } from "../database/records"
import { attempt } from "./attempt"

/** Runs the work as one transaction. Returns false if it fails. */
export const isWritten = (work: (db: Database) => unknown) =>
  attempt(async () => {
    await written(work)
    return true
  }, false)
