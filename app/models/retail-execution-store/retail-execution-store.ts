import { plannedStore } from "../store-model"

export const RetailExecutionModel = plannedStore("RetailExecution", "syncRetailExecution")
