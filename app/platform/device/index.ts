import { getAndroidId, getIosIdForVendorAsync } from "expo-application"
import { Platform } from "react-native"
import { facts } from "./facts"
import type { Device } from "./types"

export const device: Device = {
  ...facts,
  uniqueId: async () => (Platform.OS === "ios" ? ((await getIosIdForVendorAsync()) ?? "") : getAndroidId()),
}
