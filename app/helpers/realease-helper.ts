import type { RecordOf, ValuesOf } from "../database/engine/types"
import { database, saveReceived, written } from "../database/records"

const id = "release"

/** The back office's answer about the installed version. Holds no state: make one where you need it. */
export class RealeaseHelper {
  /** Replaces the answer of an earlier release check. */
  createOrUpdateRealeaseStatus({ expired, expires_on, is_severe }: ValuesOf<"ReleasesStatus">) {
    const status = {
      id,
      expired: expired ?? null,
      expires_on: expires_on ?? null,
      is_severe: is_severe ?? null,
    }
    return written((db) => saveReceived(db, "ReleasesStatus", [status]))
  }

  /** Returns an object without fields before the first answer. */
  async getRealeaseStatus(): Promise<Partial<RecordOf<"ReleasesStatus">>> {
    return { ...database().get("ReleasesStatus", id) }
  }
}
