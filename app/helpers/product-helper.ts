import { database } from "../database/records"
import { attempt } from "./attempt"

/** The products on the phone. Holds no state: make one where you need it. */
export class ProductHelper {
  /** The records themselves, to be linked in others. Without those that are no longer sold. */
  getProductsByIds(ids: readonly string[]) {
    return attempt(
      () => (ids.length ? database().list("Product", "active == true AND _id IN $0", ids).slice() : []),
      [],
    )
  }
}
