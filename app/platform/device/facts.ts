import { nativeApplicationVersion, nativeBuildVersion } from "expo-application"
import { getBatteryLevelAsync } from "expo-battery"
import Constants from "expo-constants"
import * as Phone from "expo-device"
import { getCalendars } from "expo-localization"
import { Platform } from "react-native"
import { initialWindowMetrics } from "react-native-safe-area-context"
import type { Device } from "./types"

const version = nativeApplicationVersion ?? Constants.expoConfig?.version ?? "0.0.0"
const buildNumber = nativeBuildVersion ?? "0"

// A plain status bar is at most this high; a notch needs more.
const statusBarHeight = Platform.OS === "ios" ? 20 : 24

export const facts: Omit<Device, "uniqueId"> = {
  platform: Platform.OS,
  readableVersion: `${version}.${buildNumber}`,
  buildNumber,
  brand: Phone.brand ?? "",
  manufacturer: Phone.manufacturer ?? "",
  model: Phone.modelName ?? "",
  systemName: Phone.osName ?? Platform.OS,
  systemVersion: Phone.osVersion ?? "",
  deviceId: Phone.modelId ?? Phone.designName ?? "",
  hasNotch: (initialWindowMetrics?.insets.top ?? 0) > statusBarHeight,
  isEmulator: !Phone.isDevice,
  timeZone: () => getCalendars()[0].timeZone ?? Intl.DateTimeFormat().resolvedOptions().timeZone,
  batteryLevel: getBatteryLevelAsync,
}
