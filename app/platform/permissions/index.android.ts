import { PermissionsAndroid, Platform } from "react-native"
import { camera } from "./camera"
import type { Permission, Permissions } from "./types"

const { BLUETOOTH_ADVERTISE, BLUETOOTH_CONNECT, BLUETOOTH_SCAN, WRITE_EXTERNAL_STORAGE } =
  PermissionsAndroid.PERMISSIONS

const all = (...names: (typeof BLUETOOTH_SCAN)[]): Permission => ({
  isGranted: async () =>
    (await Promise.all(names.map((name) => PermissionsAndroid.check(name)))).every(Boolean),
  async ask() {
    const answers = Object.values(await PermissionsAndroid.requestMultiple(names))
    return answers.find((answer) => answer !== "granted") ?? "granted"
  },
})

// From Android 11 on an application writes its own files without asking, and the question is always refused.
const writesFreely = Number(Platform.Version) >= 30

export const permissions: Permissions = {
  camera,
  bluetooth: all(BLUETOOTH_ADVERTISE, BLUETOOTH_CONNECT, BLUETOOTH_SCAN),
  storage: writesFreely ? all() : all(WRITE_EXTERNAL_STORAGE),
}
