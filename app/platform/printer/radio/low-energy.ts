import { BleManager, type Characteristic, ConnectionPriority, type Device } from "react-native-ble-plx"
import type { Connection, FoundDevice } from "../types"

/**
 * The Bluetooth characteristics to which common printers take data. Some printers have others that can be
 * written to, but only for their settings.
 */
const inlets = ["00002af1", "0000ff02", "0000fff2", "49535343-8841", "bef8d6c9-9c21"]

let manager: BleManager | undefined
const radio = () => {
  manager ??= new BleManager()
  return manager
}

const inletOf = async (device: Device) => {
  const services = await device.services()
  const places = (await Promise.all(services.map((service) => service.characteristics())))
    .flat()
    .filter(
      ({ isWritableWithResponse, isWritableWithoutResponse }) =>
        isWritableWithResponse || isWritableWithoutResponse,
    )
  const known = places.find(({ uuid }) => inlets.some((inlet) => uuid.toLowerCase().startsWith(inlet)))
  const inlet = known ?? places[0]
  if (!inlet) throw new Error("This device takes nothing to print")
  return inlet
}

const base64Of = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes))

const send = (inlet: Characteristic, piece: string) =>
  // With a confirmation of each piece, the printer isn't sent more than it can take.
  inlet.isWritableWithResponse ? inlet.writeWithResponse(piece) : inlet.writeWithoutResponse(piece)

const prepare = async (device: Device) => {
  // Otherwise the phone saves its battery, and a receipt takes three times as long.
  await device.requestConnectionPriority(ConnectionPriority.High).catch(() => {})
  const { mtu } = await device.discoverAllServicesAndCharacteristics()
  return { mtu, inlet: await inletOf(device) }
}

let searches = 0

export const lowEnergy = {
  /** Searches until it is stopped or another search begins. Answers a function that stops only this one. */
  async search(found: (device: FoundDevice) => void) {
    const search = ++searches
    await lowEnergy.stopSearch()
    await radio().startDeviceScan(null, null, (_error, device) => {
      // Devices without a name are left out: most are watches and headphones nearby.
      const name = device?.localName ?? device?.name
      if (device && name) found({ address: device.id, name, rssi: device.rssi ?? Number.NaN })
    })
    return async () => {
      if (search === searches) await lowEnergy.stopSearch()
    }
  },
  stopSearch: () => radio().stopDeviceScan(),

  async connect(address: string, lost: () => void): Promise<Connection> {
    const device = await radio().connectToDevice(address, { requestMTU: 247, timeout: 15_000 })
    const subscription = device.onDisconnected(lost)
    const close = () => {
      subscription.remove()
      return device.cancelConnection()
    }
    const { inlet, mtu } = await prepare(device).catch(async (error) => {
      await close().catch(() => {})
      throw error
    })
    // Bluetooth itself takes three bytes of each packet.
    const pieceBytes = Math.max(20, mtu - 3)
    return {
      async write(bytes) {
        for (let start = 0; start < bytes.length; start += pieceBytes)
          await send(inlet, base64Of(bytes.subarray(start, start + pieceBytes)))
      },
      isOpen: () => device.isConnected(),
      close,
    }
  },
}
