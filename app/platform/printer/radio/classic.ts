import Bluetooth from "react-native-bluetooth-classic"
import type { Connection, FoundDevice } from "../types"

/** Larger pieces overrun the memory of small printers. */
const pieceBytes = 4096

/** A device without a name is handed out under its address. */
const nameOf = ({ address, name }: { address: string; name?: string }) =>
  name === address ? "" : (name ?? "")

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

  async discover(found: (device: FoundDevice) => void) {
    const subscription = Bluetooth.onDeviceDiscovered(({ device }) => {
      // The types promise a map; what comes is a plain object.
      const { rssi } = device.extra as unknown as { rssi: number }
      found({ address: device.address, name: nameOf(device), rssi })
    })
    try {
      // One that somebody else began would refuse this one.
      await Bluetooth.cancelDiscovery()
      await Bluetooth.startDiscovery()
    } finally {
      subscription.remove()
    }
  },

  async connect(address: string, lost: () => void): Promise<Connection> {
    // A search takes the time that the connection needs.
    await Bluetooth.cancelDiscovery()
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
      close() {
        subscription.remove()
        return Bluetooth.disconnectFromDevice(address)
      },
    }
  },

  unpair: (address: string) => Bluetooth.unpairDevice(address),
}

export const base64Of = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes))
