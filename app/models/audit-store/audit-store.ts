import { ProductInventoryHelper } from "../../helpers/product-inventory-helper"
import { plannedStore } from "../store-model"

export const AuditModel = plannedStore("Audit").actions(() => ({
  /** A visit can't end while one is open. */
  isThereOpenAudit: () => new ProductInventoryHelper().isThereOpenAudit(),
}))
