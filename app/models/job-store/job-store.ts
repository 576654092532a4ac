import { plannedStore } from "../store-model"

export const JobStoreModel = plannedStore("JobStore", "refreshJobs")
