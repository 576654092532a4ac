import { OthersCollection } from "../database/records"
import { remembered } from "../database/remembered"

/** The journey plan and what the phone remembers with it. Holds no state: make one where you need it. */
export class PlansHelper {
  /** Whether lists of clients begin with the nearest. */
  async getNearBy() {
    return remembered("Others", "others")?.nearBy ?? false
  }

  async setNearBy(nearBy: boolean) {
    await new OthersCollection({ nearBy }).updateRealm()
    return this.getNearBy()
  }
}
