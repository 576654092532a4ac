import { device } from "../platform/device"
import { links } from "../platform/links"
import { permissions } from "../platform/permissions"

/** In percent; 0 where the device doesn't tell. */
export const getBatteryLevel = async () => Math.max(0, await device.batteryLevel()) * 100

export const getTimeZone = () => device.timeZone()

export const checkCameraPermission = () => permissions.camera.isGranted().catch(() => false)

export const askForCameraPermission = () =>
  permissions.camera.ask().then(
    (answer) => answer === "granted",
    () => false,
  )

/** Needed to find printers and to print. */
export const checkBluetoothPermission = () => permissions.bluetooth.isGranted().catch(() => false)

/** The system asks at most twice. After that only its settings can allow Bluetooth, so they are opened. */
export const askForBluetoothPermission = async () => {
  const answer = await permissions.bluetooth.ask().catch(() => "denied" as const)
  if (answer === "never_ask_again") void links.appSettings()
  return answer === "granted"
}

export const openAppSettings = async () => {
  await links.appSettings()
}

export const linkToStore = () => links.storePage

export const sleep = (milliseconds: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, milliseconds)
  })
