import type { ValuesOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, SettingsCollection, saveReceived, written } from "../database/records"

/** The company's settings. Holds no state: make one where you need it. */
export class SettingsHelper {
  addSettings(settings: ValuesOf<"Settings">) {
    return written((db) => {
      const known = db.get("Settings", recordIds.SETTING_APP)?.salesSettings
      saveReceived(db, "Settings", [{ _id: recordIds.SETTING_APP, ...settings }])
      // From now on the back office keeps the baskets, too, and has yet to hear of those that the phone priced alone.
      if (known?.isPromotion === false && settings.salesSettings?.isPromotion)
        db.updateAll("SalesCart", { isCartChanged: true, calculatedAt: 0 })
    })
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
