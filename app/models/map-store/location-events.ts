import { AppState } from "react-native"
import { UserHelper } from "../../helpers/user-helper"
import { VisitHelper } from "../../helpers/visit-helper"
import { translate } from "../../i18n"
import { reportError } from "../../platform/crash-reporter"
import { device } from "../../platform/device"
import { navigate } from "../../platform/navigate"
import { notifications } from "../../platform/notifications"
import type { LocalNotification } from "../../platform/notifications/types"
import { generateSyncId } from "../../utils/ids"
import { showAlert } from "../../utils/toast"
import type { LocationState } from "../preferences-store/location-state"
import type { MapState } from "./map-state"

const severities: Partial<Record<LocationState, string>> = { MOCKED: "high", TIME_MANIPULATION: "medium" }

/** Doesn't throw: the phone may not allow notifications, and the caller's work must go on. */
const notify = (notification: LocalNotification) =>
  notifications.post(notification).catch((error) => reportError("posting a notification", error))

/**
 * Reacts to the geofence and to the state of the location service: ends the visit where necessary, and
 * reports to the back office.
 */
export const locationEvents = (self: MapState) => {
  let isEndingVisit = false

  /** One at a time: leaving the geofence and losing the position often come together. */
  const endVisitAutomatically = async (reason: string): Promise<void> => {
    const { visitStore } = self.rootStore
    if (isEndingVisit) return
    isEndingVisit = true
    try {
      const end = await visitStore.generateEndVisitData("0")
      // The end was refused or has failed. The representative has seen a message, and the visit goes on.
      if (!end) return
      navigate(translate("appDrawer.home"))
      const automatic = { auto_closed_by_geofence: true, auto_closed_by_geofence_reason: reason }
      if (!(await visitStore.endVisit({ ...end, ...automatic }))) return

      const [title, message] = [
        translate("notifications.geofenceNotificationTitle"),
        translate(
          reason === "out_of_geofence"
            ? "notifications.visitEndedAutomatically"
            : "notifications.visitEndedWithoutPosition",
        ),
      ]
      const action = translate("common.ok")
      void notify({ title, body: message, action })
      void showAlert({ title, message, cancelable: true })
    } catch (error) {
      reportError("ending a visit automatically", error)
    } finally {
      isEndingVisit = false
    }
  }

  return {
    endVisitAutomatically,

    /** The phone has entered or left the client's geofence. */
    async handleClientGeofenceStateChange(action: "ENTER" | "EXIT"): Promise<void> {
      self.setStatus("pending")
      self.setGettingGeofenceState(action === "ENTER")
      try {
        const { representativeStore, visitStore } = self.rootStore
        const visit = await new VisitHelper().getCurrentVisitAsPureObject()
        let told: Promise<unknown> | undefined
        if (visit && action === "EXIT") {
          void notify({
            identifier: "notifiction",
            title: translate("notifications.geofenceNotificationTitle"),
            body: translate("notifications.geofenceNotificationBody"),
          })
          told = self.environment.api.postGeofenceAction({
            type: "EXIT",
            time: Date.now(),
            sync_id: generateSyncId(),
          })
        }

        // The phone may be back inside by now, so the present state counts, not the event.
        const isOutside = !self.gettingGeofenceState
        const isLost = isOutside || self.locationServices === "LOCATION_OFF"
        const endsVisits = representativeStore.repData.permissions?.autoCloseVisitWhenOutOfGeofence
        if (endsVisits && isLost && Object.keys(visitStore.currentVisitData).length > 0)
          void endVisitAutomatically(isOutside ? "out_of_geofence" : "location_turned_off")
        if (!isOutside && action === "ENTER") await notifications.removeDelivered().catch(() => {})
        // Wait for the back office last: the end of the visit must not wait for a poor network.
        await told
      } catch (error) {
        self.setGettingGeofenceState(false)
        reportError("crossing a geofence", error)
      }
      self.setStatus("done")
    },

    /** Reports each change of the state to the back office once. */
    async sendLocationServicesStateEvent(state: LocationState): Promise<void> {
      if (state !== self.locationServices) {
        self.setStatus("pending")
        // Set before anything is sent: other stores react to it at once.
        self.updateLocationServices(state)
        try {
          const { namespace } = await new UserHelper().getUser()
          const name = state.toLowerCase()
          await self.environment.api.postEvents({
            company_namespace: namespace ?? "",
            type: state,
            action: `location_service_${name}_${AppState.currentState}`,
            time: Date.now(),
            message: `GPS service turned to ${name}`,
            os: device.platform,
            os_version: device.systemVersion,
            app_version: device.readableVersion,
            severity: severities[state] ?? "low",
            sync_id: generateSyncId(),
          })
        } catch (error) {
          reportError("telling the state of the location service", error)
        }
      }
      self.setStatus("done")
    },
  }
}
