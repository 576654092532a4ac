import type { Permission } from "./types"

// Loaded on first use, since in most runs no photo is taken.
const service = async () => (await import("expo-camera")).Camera

export const camera: Permission = {
  isGranted: async () => (await (await service()).getCameraPermissionsAsync()).granted,
  async ask() {
    const { granted, canAskAgain } = await (await service()).requestCameraPermissionsAsync()
    return granted ? "granted" : canAskAgain ? "denied" : "never_ask_again"
  },
}
