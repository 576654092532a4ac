import { AppState } from "react-native"
import Bluetooth from "react-native-bluetooth-classic"
import type { Connection, FoundDevice } from "../types"

/** Larger pieces overrun the memory of small printers. */
const pieceBytes = 4096

/** A device without a name is handed out under its address. */
const nameOf = ({ address, name }: { address: string; name?: string }) =>
  name === address ? "" : (name ?? "")

/** The search that goes on: what the phone will tell of it, and how those who wait for it are let go. */
let search: { told: Promise<unknown>; end: () => void } | undefined
const longestFarewellMs = 1000

export const classic = {
  isOn: () => Bluetooth.isBluetoothEnabled(),
  switchOn: () => Bluetooth.requestBluetoothEnabled(),

  async paired() {
    const devices = await Bluetooth.getBondedDevices()
    return devices.map((device) => ({
      address: device.address,
      name: nameOf(device),
      isLowEnergy: device.type === "LOW_ENERGY",
    }))
  },

  async discover(found: (device: FoundDevice & { isLowEnergy: boolean }) => void) {
    await classic.stopSearch()
    const subscription = Bluetooth.onDeviceDiscovered(({ device }) => {
      // The types promise a map; what comes is a plain object.
      const { rssi } = device.extra as unknown as { rssi: number }
      found({
        address: device.address,
        name: nameOf(device),
        rssi,
        isLowEnergy: device.type === "LOW_ENERGY",
      })
    })
    const leaving = AppState.addEventListener("change", () => void classic.stopSearch())
    try {
      await new Promise<unknown>((resolve, reject) => {
        const told = Bluetooth.startDiscovery()
        search = { told, end: () => resolve(undefined) }
        told.then(resolve, reject)
      })
    } finally {
      subscription.remove()
      leaving.remove()
    }
  },

  async stopSearch() {
    const stopped = search
    search = undefined
    await Bluetooth.cancelDiscovery().catch(() => {})
    if (!stopped) return
    // Until the phone has told its end, it refuses the next search. An application that was left is never told.
    const farewell = new Promise((resolve) => setTimeout(resolve, longestFarewellMs))
    await Promise.race([stopped.told.catch(() => {}), farewell])
    stopped.end()
  },

  async connect(address: string, lost: () => void): Promise<Connection> {
    // A search takes the time that the connection needs.
    await classic.stopSearch()
    await Bluetooth.connectToDevice(address, { delimiter: "" })
    const subscription = Bluetooth.onDeviceDisconnected(({ device }) => {
      if (device.address === address) lost()
    })
    return {
      async write(bytes) {
        for (let start = 0; start < bytes.length; start += pieceBytes)
          await Bluetooth.writeToDevice(
            address,
            base64Of(bytes.subarray(start, start + pieceBytes)),
            "base64",
          )
      },
      isOpen: () => Bluetooth.isDeviceConnected(address),
      close() {
        subscription.remove()
        return Bluetooth.disconnectFromDevice(address)
      },
    }
  },

  unpair: (address: string) => Bluetooth.unpairDevice(address),
}

export const base64Of = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes))
