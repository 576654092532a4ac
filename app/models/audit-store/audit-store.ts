import { plannedStore } from "../store-model"

export const AuditModel = plannedStore("Audit")
