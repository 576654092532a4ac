import { plainCopy } from "../database/engine/records"
import { database } from "../database/records"
import { attempt } from "./attempt"

/** The must-stock lists that the back office gives a client. Holds no state: make one where you need it. */
export class AvailabilityMslHelper {
  getAvailabilityMslCategories(clientId: string) {
    return attempt(() => plainCopy(database().get("Client", clientId)?.availability_msl ?? []), [])
  }

  async thereAreProdeucts(clientId: string) {
    const lists = await this.getAvailabilityMslCategories(clientId)
    return lists.some(({ product_ids }) => product_ids.length > 0)
  }
}
