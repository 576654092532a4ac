import { written } from "../database/records"

/** The retail-execution templates with their answers. Holds no state: make one where you need it. */
export class RetailExecutionHelper {
  /** Empties the answers of all templates. */
  async resetRetailExecutionTemplate() {
    await written((db) => db.updateAll("Sources", { values: "" }, 'values != ""'))
    return true
  }
}
