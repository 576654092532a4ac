import type { Database } from "../database/engine/types"
import { database, written } from "../database/records"

/** Empties the answers of all templates, as part of a transaction. */
export const emptyAnswers = (db: Database) => db.updateAll("Sources", { values: "" }, 'values != ""')

/** The retail-execution templates with their answers. Holds no state: make one where you need it. */
export class RetailExecutionHelper {
  /** Whether something was answered and not submitted. */
  async isThereValuesInSources() {
    return database().select("Sources", ["_id"], 'values != "" AND values != "[]"').length > 0
  }

  /** Empties the answers of all templates. */
  async resetRetailExecutionTemplate() {
    await written(emptyAnswers)
    return true
  }
}
