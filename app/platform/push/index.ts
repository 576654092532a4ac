import { type NotificationClickEvent, OneSignal } from "react-native-onesignal"
import { notifications } from "../notifications"
import type { Push } from "./types"

let isOn = false

export const push: Push = {
  start(appId) {
    isOn = Boolean(appId)
    if (isOn) OneSignal.initialize(appId)
  },
  onOpened(listener) {
    const opened = ({ notification }: NotificationClickEvent) => listener({ ...notification.additionalData })
    if (isOn) OneSignal.Notifications.addEventListener("click", opened)
    return () => {
      if (isOn) OneSignal.Notifications.removeEventListener("click", opened)
    }
  },
  signIn(accountId) {
    // The service asks for the permission itself. Without it, there are still the application's own notifications.
    if (!isOn) return void notifications.askPermission().catch(() => false)
    OneSignal.login(accountId)
    OneSignal.User.pushSubscription.optIn()
  },
  signOut() {
    if (!isOn) return
    OneSignal.logout()
    OneSignal.User.pushSubscription.optOut()
  },
}
