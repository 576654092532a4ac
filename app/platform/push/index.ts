import { type NotificationClickEvent, OneSignal } from "react-native-onesignal"
import { notifications } from "../notifications"
import type { Push } from "./types"

let isOn = false

type Opened = Parameters<Push["onOpened"]>[0]
let listener: Opened | undefined
/** The notification that was tapped while there was no listener: Android may have closed the last window. */
let missed: Parameters<Opened>[0] | undefined
const hear = ({ notification }: NotificationClickEvent) => {
  const data = { ...notification.additionalData }
  if (listener) listener(data)
  else missed = data
}
let isHearing = false

export const push: Push = {
  start(appId) {
    isOn = Boolean(appId)
    if (isOn) OneSignal.initialize(appId)
  },
  onOpened(next) {
    // Only once in a run: the package doesn't keep a tap for a later listener.
    if (isOn && !isHearing) OneSignal.Notifications.addEventListener("click", hear)
    isHearing = isOn
    listener = next
    if (missed) next(missed)
    missed = undefined
    return () => {
      if (listener === next) listener = undefined
    }
  },
  signIn(accountId) {
    // The push service asks for the permission itself. Without the service, the application's own
    // notifications still need it.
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
