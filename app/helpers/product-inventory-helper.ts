import { database } from "../database/records"
import { attempt } from "./attempt"

/** The counts of an audit that isn't submitted yet. Holds no state: make one where you need it. */
export class ProductInventoryHelper {
  isThereOpenAudit() {
    return attempt(
      () =>
        database()
          .list("ProductsInventory")
          .slice()
          .some(({ _inv }) => _inv.length > 0),
      false,
    )
  }
}
