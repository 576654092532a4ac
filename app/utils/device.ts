import { device } from "../platform/device"
import { links } from "../platform/links"
import { permissions } from "../platform/permissions"

/** In percent. */
export const getBatteryLevel = async () => (await device.batteryLevel()) * 100

export const getTimeZone = () => device.timeZone()

export const checkCameraPermission = () => permissions.camera.isGranted().catch(() => false)

export const askForCameraPermission = () =>
  permissions.camera.ask().then(
    (answer) => answer === "granted",
    () => false,
  )

/** Finding printers and talking to them. */
export const checkBluetoothPermission = () => permissions.bluetooth.isGranted().catch(() => false)

export const askForBluetoothPermission = () =>
  permissions.bluetooth.ask().then(
    (answer) => answer === "granted",
    () => false,
  )

export const openAppSettings = async () => {
  await links.appSettings()
}

export const linkToStore = () => links.storePage

export const sleep = (milliseconds: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, milliseconds)
  })
