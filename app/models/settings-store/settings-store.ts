import { applySnapshot, flow, toGenerator, types } from "mobx-state-tree"
import { plainCopy } from "../../database/engine/records"
import type { RecordOf } from "../../database/engine/types"
import { PrinterPaperHelper } from "../../helpers/printer-paper-helper"
import { RealeaseHelper } from "../../helpers/realease-helper"
import { SettingsHelper } from "../../helpers/settings-helper"
import { UserHelper } from "../../helpers/user-helper"
import { reportError } from "../../platform/crash-reporter"
import { device } from "../../platform/device"
import { canPrintReceipts, setPaperWidth } from "../../platform/printer"
import type { companySettings } from "../../services/api/company-settings"
import { serializeSettings } from "../../services/server-commands/serialisers"
import { setters } from "../extensions/setters"
import { storeModel } from "../store-model"

type Received = ReturnType<typeof companySettings>
type SalesSetting = Partial<RecordOf<"SalesSettings">>
type Shown = Pick<Received, "geofencing" | "liveLocation"> & {
  salesSetting?: SalesSetting | null
  visit?: Partial<RecordOf<"VisitSettings">> | null
}

/** The company's settings for all its representatives, and the paper width of this phone's printer. */
export const SettingsModel = storeModel("SettingsStore")
  .props({
    /** Whether a visit has to take place at its client at all, then for its start and its end. */
    isGeofencingEnabled: true,
    isGeofencingEnabledOnStartVisit: true,
    isGeofencingEnabledOnEndVisit: true,
    /** The geofence's radius in metres. */
    radius: 350,
    /** The company follows its representatives on the map. */
    isLiveLocationEnabled: false,
    liveLocationFrom: "",
    liveLocationTo: "",
    /** The representative has agreed to be followed. */
    isLocationMonitoringEnabled: false,
    salesSetting: types.frozen<SalesSetting>({}),
    visit: types.frozen<Partial<RecordOf<"VisitSettings">>>({}),
    releaseStatus: types.frozen<Partial<RecordOf<"ReleasesStatus">>>({}),
    /** The width of a receipt, in dots. */
    printerWidth: 576,
  })
  .actions((self) => ({
    /** Groups of settings that are missing stay as they are. */
    updateStore({ geofencing, liveLocation, salesSetting, visit }: Shown) {
      if (geofencing) {
        self.isGeofencingEnabled = geofencing.isGeofencingEnabled ?? false
        self.isGeofencingEnabledOnStartVisit = geofencing.isGoefencingEnabledInStartVisit ?? false
        self.isGeofencingEnabledOnEndVisit = geofencing.isGoefencingEnabledInEndVisit ?? false
        self.radius = geofencing.radius ?? self.radius
      }
      if (liveLocation) {
        self.isLiveLocationEnabled = liveLocation.isLiveLocationEnabled
        self.liveLocationFrom = liveLocation.from
        self.liveLocationTo = liveLocation.to
      }
      self.salesSetting = salesSetting ?? self.salesSetting
      self.visit = visit ?? self.visit
    },
    ...setters(self, {
      updateLocationMonitoringState: "isLocationMonitoringEnabled",
      updateReleaseStatus: "releaseStatus",
      updatePrinterWidth: "printerWidth",
    }),
  }))
  .actions((self) => ({
    /** After a sign-out another company may sign in: only the printer's width stays. */
    forget: () => applySnapshot(self, { printerWidth: self.printerWidth }),
  }))
  .volatile(() => ({
    /** The representative's latest choice for `isLocationMonitoringEnabled`. */
    isTrackingWished: false,
  }))
  .actions((self) => ({
    /** Shows the stored settings. Fails before the first ones were stored. */
    getAndUpdateSettings: flow(function* () {
      const stored = new SettingsHelper().getSettings().catch((reason) => {
        // A flow that fails without a reason never ends.
        throw reason ?? new Error("No settings are stored yet")
      })
      const { geofencing, live_location, salesSettings, visit } = plainCopy(yield* toGenerator(stored))
      self.updateStore({
        geofencing: geofencing && {
          id: geofencing._id,
          isGeofencingEnabled: geofencing.isGeofencingEnabled,
          isGoefencingEnabledInStartVisit: geofencing.is_goefencing_enabled_in_start_visit,
          isGoefencingEnabledInEndVisit: geofencing.is_goefencing_enabled_in_end_visit,
          radius: geofencing.radius,
        },
        liveLocation: live_location && {
          id: live_location._id,
          isLiveLocationEnabled: live_location.is_liveLocation_enabled,
          from: live_location.from,
          to: live_location.to,
        },
        salesSetting: salesSettings,
        visit,
      })
    }),

    /** The stored answer of the last release check. */
    getReleaseStatus: flow(function* () {
      self.updateReleaseStatus(yield* toGenerator(new RealeaseHelper().getRealeaseStatus()))
    }),

    /**
     * Asks the back office whether this version may still be used. The answer shows from the next `getReleaseStatus`
     * on. Only a representative who was locked out and has updated can work again at once.
     */
    setReleaseStatus: flow(function* () {
      const { namespace, user_id } = yield* toGenerator(new UserHelper().getUser())
      const answer = yield* toGenerator(
        self.environment.api.versionStatus({
          app: "orvantapro",
          platform: device.platform,
          version: device.readableVersion,
          build_no: Number.parseInt(device.buildNumber, 10),
          company_namespace: [namespace],
          id: user_id,
        }),
      )
      // The sign-in page of a public network answers any question, with a text.
      const isStatus = answer.kind === "ok" && answer.result && typeof answer.result === "object"
      if (!isStatus) return
      const release = new RealeaseHelper()
      yield release.createOrUpdateRealeaseStatus(answer.result)
      const status = yield* toGenerator(release.getRealeaseStatus())
      if (self.releaseStatus.expired && !status.expired) self.updateReleaseStatus(status)
    }),

    /** Switches the live tracking. Without network, the back office is told later. */
    changeLiveTrackingState: flow(function* (isOn: boolean) {
      self.isTrackingWished = isOn
      try {
        yield self.environment.api.postLiveTrackingState(
          isOn ? "PERMISSION_ON" : "PERMISSION_OFF",
          Date.now(),
        )
        // After several quick changes, the answers may come in another order: the latest choice counts.
        self.updateLocationMonitoringState(self.isTrackingWished)
        // The next start reads the state from the stored representative.
        yield new UserHelper().addOrUpdateUserData({ location_monitoring: self.isTrackingWished })
      } catch (error) {
        reportError("switching the live tracking", error)
      }
    }),

    getPrinterPaperWidth: flow(function* () {
      const width = yield* toGenerator(new PrinterPaperHelper().getPaperWidth())
      setPaperWidth(width)
      self.updatePrinterWidth(width)
    }),

    setPrinterWidth: flow(function* (width: number) {
      yield new PrinterPaperHelper().setPaperWidth(width)
      setPaperWidth(width)
      self.updatePrinterWidth(width)
    }),
  }))
  .actions((self) => ({
    afterCreate() {
      if (!canPrintReceipts) return
      self.getPrinterPaperWidth().catch((error) => reportError("reading the width of receipts", error))
    },

    /** Shows the stored settings at once, then the current ones. After a failure, the stored ones stay. */
    loadAndSaveSettings: flow(function* () {
      try {
        yield self.getAndUpdateSettings().catch(() => {})
        const answer = yield* toGenerator(self.environment.api.getSettings())
        if (answer.kind !== "ok") return
        yield new SettingsHelper().addSettings(yield* toGenerator(serializeSettings(answer.settings)))
        yield self.getAndUpdateSettings()
      } catch (error) {
        reportError("fetching the company's settings", error)
      }
    }),
  }))
