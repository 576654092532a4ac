import { RetailExecutionHelper } from "../../helpers/retail-execution-helper"
import { reportError } from "../../platform/crash-reporter"
import { plannedStore } from "../store-model"

export const RetailExecutionModel = plannedStore("RetailExecution", "syncRetailExecution").actions(() => ({
  async isThereValuesInSources(): Promise<boolean> {
    try {
      return await new RetailExecutionHelper().isThereValuesInSources()
    } catch (error) {
      reportError("error in isThereValuesInSources", error)
      throw error
    }
  },
}))
