import type { ValuesOf } from "../database/engine/types"
import { database, SettingsCollection } from "../database/records"

/** The company's settings. Holds no state: make one where you need it. */
export class SettingsHelper {
  async addSettings({ _id, live_location, geofencing, salesSettings, visit }: ValuesOf<"Settings">) {
    await new SettingsCollection({ _id, live_location, geofencing, salesSettings, visit }).updateRealm()
  }

  /** Fails before the first settings were stored. */
  getSettings() {
    return new SettingsCollection().get()
  }

  deleteSettings() {
    const db = database()
    db.write(() => {
      db.deleteAll("Settings")
      db.deleteAll("LiveLocationSettings")
      db.deleteAll("GeofencingSettings")
      db.deleteAll("SalesSettings")
      db.deleteAll("VisitSettings")
    })
  }
}
