import { getAndroidId, getIosIdForVendorAsync } from "expo-application"
import { facts } from "./facts"
import type { Device } from "./types"

export const device: Device = {
  ...facts,
  uniqueId: async () =>
    facts.platform === "ios" ? ((await getIosIdForVendorAsync()) ?? "") : getAndroidId(),
}
