import { database, written } from "../database/records"
import { attempt } from "./attempt"

type StoredBasket = {
  readonly type?: string
  readonly items?: readonly object[]
  readonly return_items?: readonly object[]
}

/** The baskets that wait on the phone. */
export const SalesHelper = {
  /** The basket of a client and a kind of document, such as "invoiceinv". Without one, nothing is in it. */
  async getStoredBasket(clientId: string, kind: string): Promise<StoredBasket> {
    return JSON.parse(database().get("SalesCart", `${clientId}${kind}`)?.cart || "{}")
  },

  /** Forgets the baskets of all clients. */
  resetSalesBasket: () => attempt(() => written((db) => db.deleteAll("SalesCart")), {}),
}
