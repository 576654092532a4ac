import { type NotificationClickEvent, OneSignal } from "react-native-onesignal"
import { notifications } from "../notifications"
import type { Push } from "./types"

let isOn = false

type Opened = Parameters<Push["onOpened"]>[0]
let listener: Opened | undefined
/** What was tapped while no window listened: Android can have taken the last one away. */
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
    // Once, for as long as the program runs: the package keeps no tap for whoever listens later.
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
