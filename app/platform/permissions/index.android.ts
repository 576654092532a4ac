import { PermissionsAndroid, Platform } from "react-native"
import { camera } from "./camera"
import type { Permission, Permissions } from "./types"

const {
  ACCESS_FINE_LOCATION,
  BLUETOOTH_ADVERTISE,
  BLUETOOTH_CONNECT,
  BLUETOOTH_SCAN,
  WRITE_EXTERNAL_STORAGE,
} = PermissionsAndroid.PERMISSIONS

const all = (...names: (typeof BLUETOOTH_SCAN)[]): Permission => ({
  isGranted: async () =>
    (await Promise.all(names.map((name) => PermissionsAndroid.check(name)))).every(Boolean),
  async ask() {
    const answers = Object.values(await PermissionsAndroid.requestMultiple(names))
    return answers.find((answer) => answer !== "granted") ?? "granted"
  },
})

const version = Number(Platform.Version)

export const permissions: Permissions = {
  camera,
  // Before Android 12, a search for printers needs the location permission instead: the Bluetooth ones don't
  // exist there yet, and are always refused.
  bluetooth:
    version >= 31 ? all(BLUETOOTH_ADVERTISE, BLUETOOTH_CONNECT, BLUETOOTH_SCAN) : all(ACCESS_FINE_LOCATION),
  // From Android 11 on, own files need no permission, and asking for it is always refused.
  storage: version >= 30 ? all() : all(WRITE_EXTERNAL_STORAGE),
}
