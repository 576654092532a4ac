import { written } from "../database/records"
import { attempt } from "./attempt"

/** The baskets that wait on the phone. */
export const SalesHelper = {
  /** Forgets the baskets of all clients. */
  resetSalesBasket: () => attempt(() => written((db) => db.deleteAll("SalesCart")), {}),
}
