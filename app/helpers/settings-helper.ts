import type { ValuesOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, SettingsCollection, saveReceived, written } from "../database/records"

/** The company's settings. Holds no state: make one where you need it. */
export class SettingsHelper {
  addSettings(settings: ValuesOf<"Settings">) {
    return written((db) => saveReceived(db, "Settings", [{ _id: recordIds.SETTING_APP, ...settings }]))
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
