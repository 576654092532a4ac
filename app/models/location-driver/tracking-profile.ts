import { Platform } from "react-native"
import { env } from "../../env"
import type { StoredUser } from "../../helpers/user-helper"
import { translate } from "../../i18n"
import { device } from "../../platform/device"
import type { TrackingProfile } from "../../platform/location/types"
import type { RootStore } from "../root-store/root-store"

/** Which phone the positions come from. */
export const deviceBlock = () => ({
  device: {
    uuid: device.model.replace(/[\s.,]/g, "-"),
    model: device.model,
    platform: device.systemName,
    manufacturer: device.manufacturer,
    version: device.systemVersion,
    framework: "react-native",
  },
})

/** How positions reach the service that shows the company its representatives on the map. */
export const liveLocation = ({ authStore }: RootStore) => {
  // Only representatives are tracked, so this is never an admin.
  const { namespace, name, user_id } = (authStore.realmUser as StoredUser | null) ?? {}
  return {
    url: `${env.LIVE_URL}/api/v1/bulk/live-location`,
    headers: {
      // This service expects only the token, without "Bearer" in front.
      Authorization: authStore.accessToken,
      "Content-Type": "application/json",
      "x-name-space": namespace ?? "",
    },
    user: user_id ?? "",
    user_name: name ?? "",
  }
}

/** What is uploaded with each position: the representative, the client and the visit at that moment. */
const extras = ({ mapStore, visitStore }: RootStore, user: string, user_name: string) => {
  const { visitId, visitClient } = visitStore.currentVisitData
  return {
    user_name,
    user,
    status: mapStore.visitStatus,
    active_visit: mapStore.visitStatus === "in_visit",
    geofencing_action: mapStore.gettingGeofenceState,
    visit_id: visitId ?? null,
    client_name: visitClient?.name ?? null,
    event: "heartbeat",
  }
}

/**
 * How this phone records its positions. They are uploaded only if both the company and the representative
 * have switched that on.
 */
export const trackingProfile = (stores: RootStore): TrackingProfile => {
  const { representativeStore, settingsStore } = stores
  const { location_permission } = representativeStore.repData.settings
  const { url, headers, user, user_name } = liveLocation(stores)
  const common = {
    account: user,
    permission: (location_permission || "always_allow") === "always_allow" ? "Always" : "WhenInUse",
    notification: { title: "Orvanta", body: translate("backgroundLocation.recording") },
  } as const
  if (!settingsStore.isLiveLocationEnabled || !settingsStore.isLocationMonitoringEnabled)
    return { ...common, accuracy: "medium", distanceFilter: 0, interval: 5000 }

  return {
    ...common,
    accuracy: "high",
    distanceFilter: 5,
    interval: 2000,
    rationale: {
      title: translate("backgroundLocation.allowTitle"),
      message: translate("backgroundLocation.allowMessage"),
      positiveAction: translate("backgroundLocation.allowAction"),
      negativeAction: translate("common.cancel"),
      usualLabel: translate(`backgroundLocation.${Platform.OS === "ios" ? "always" : "allTheTime"}`),
    },
    upload: {
      url,
      headers,
      params: deviceBlock(),
      extras: extras(stores, user, user_name),
      batchFrom: 10,
      batchUpTo: 40,
    },
  }
}
