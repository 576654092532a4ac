import { types } from "mobx-state-tree"
import { plannedStore } from "../store-model"

export const SettingsModel = plannedStore(
  "SettingsStore",
  "getAndUpdateSettings",
  "loadAndSaveSettings",
  "getReleaseStatus",
  "setReleaseStatus",
).props({
  isGeofencingEnabled: true,
  isGeofencingEnabledOnStartVisit: true,
  isGeofencingEnabledOnEndVisit: true,
  radius: 350,
  isLiveLocationEnabled: false,
  salesSetting: types.frozen<{ isPromotion?: boolean | null }>({}),
})
