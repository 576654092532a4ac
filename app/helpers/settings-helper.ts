import type { ValuesOf } from "../database/engine/types"
import { recordIds } from "../database/record-ids"
import { database, SettingsCollection, saveReceived, written } from "../database/records"

/** The company's settings. Holds no state: make one where you need it. */
export class SettingsHelper {
  addSettings(settings: ValuesOf<"Settings">) {
    return written((db) => {
      const known = db.get("Settings", recordIds.SETTING_APP)?.salesSettings
      saveReceived(db, "Settings", [{ _id: recordIds.SETTING_APP, ...settings }])
      // With promotions, the back office stores the baskets, too. It doesn't have those yet that only the
      // phone has priced: mark them as changed.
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
