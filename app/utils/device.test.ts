import { device } from "../platform/device"
import { links } from "../platform/links"
import { permissions } from "../platform/permissions"
import { askForBluetoothPermission, getBatteryLevel } from "./device"

test("whoever the system doesn't ask about Bluetooth any more is led to its settings", async () => {
  const appSettings = jest.spyOn(links, "appSettings").mockResolvedValue(true)
  const answer = (given: "denied" | "never_ask_again") =>
    jest.replaceProperty(permissions, "bluetooth", { isGranted: async () => false, ask: async () => given })
  answer("denied")
  expect(await askForBluetoothPermission()).toBe(false)
  expect(appSettings).not.toHaveBeenCalled()
  answer("never_ask_again")
  expect(await askForBluetoothPermission()).toBe(false)
  expect(appSettings).toHaveBeenCalled()
})

test("a browser that doesn't tell its battery reports none below empty", async () => {
  const level = jest.spyOn(device, "batteryLevel").mockResolvedValue(0.5)
  expect(await getBatteryLevel()).toBe(50)
  level.mockResolvedValue(-1)
  expect(await getBatteryLevel()).toBe(0)
})
