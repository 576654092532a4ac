import { useEffect, useRef, useState } from "react"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { BluetoothManager, canPrintReceipts } from "../../../platform/printer"
import {
  askForBluetoothPermission,
  checkBluetoothPermission,
  confirmed,
  showFailure,
  showToast,
} from "../../../utils"
import { useEffectEvent } from "../../../utils/effect-event"

export type Device = { address: string; name: string }
export type FoundDevice = Device & { rssi?: number }

/** The Bluetooth devices nearby, with the actions for them. */
export const usePrinters = () => {
  const { bluetoothManger } = useStores()
  const [paired, setPaired] = useState<readonly Device[]>([])
  const [found, setFound] = useState<readonly FoundDevice[]>([])
  const [isScanning, setIsScanning] = useState(true)
  const [isConnecting, setIsConnecting] = useState(false)
  const target = useRef<Device>({ address: "", name: "" })

  const scan = async () => {
    setIsScanning(true)
    try {
      const isAllowed = (await checkBluetoothPermission()) || (await askForBluetoothPermission())
      if (!isAllowed) return setIsScanning(false)
      if (!(await BluetoothManager.isBluetoothEnabled())) await BluetoothManager.bluetoothEnabled()
      setPaired([])
      setFound([])
      BluetoothManager.searchForDevices()
    } catch {
      // The user has refused to switch Bluetooth on.
      setIsScanning(false)
    }
  }

  const connect = async (device: Device) => {
    target.current = device
    setIsConnecting(true)
    // Only a printer that has answered is remembered.
    if (await BluetoothManager.connect(device.address)) await bluetoothManger.addPrinter(device.address)
  }

  const reconnect = async (devices: readonly Device[]) => {
    setPaired(devices)
    await bluetoothManger.getPrinter()
    const known = devices.find(({ address }) => address === bluetoothManger.activeDevicesAddress)
    if (known) await connect(known)
  }

  const connected = (address: string) => {
    bluetoothManger.updateActiveDevicesAddress(address)
    bluetoothManger.setupActivePrintModule()
    setIsConnecting(false)
    const device = target.current
    setPaired((devices) => [...devices.filter((other) => other.address !== device.address), device])
  }

  const unableToConnect = () => {
    bluetoothManger.updateActiveDevicesAddress("")
    setIsConnecting(false)
    showToast(`${translate("bluetooth.errorParing")} ${target.current.name}`, null, 1500, "danger")
  }

  const unpair = async ({ address, name }: Device) => {
    const isMeant = await confirmed({
      title: translate("bluetooth.unpairTitle") + name,
      messageTx: "bluetooth.unpairMessage",
      yesTx: "common.ok",
      noTx: "common.cancel",
    })
    if (!isMeant) return
    try {
      await BluetoothManager.unPair(address)
    } catch (error) {
      return showFailure(error, 1500)
    }
    // Read again, since a lost connection has cleared the address of the remembered printer.
    await bluetoothManger.getPrinter()
    if (bluetoothManger.activeDevicesAddress === address) await bluetoothManger.deletePrinter()
    await scan()
  }

  const testPrint = () => bluetoothManger.testPrinter().catch((error) => showFailure(error, 1500))

  const start = useEffectEvent(() => {
    const { addListener } = BluetoothManager
    const listeners = [
      addListener("EVENT_DEVICE_ALREADY_PAIRED", ({ devices }) => void reconnect(JSON.parse(devices))),
      addListener("EVENT_DEVICE_FOUND", ({ device }) =>
        setFound((devices) => [...devices, JSON.parse(device)]),
      ),
      addListener("EVENT_DEVICE_DISCOVER_DONE", () => setIsScanning(false)),
      addListener("EVENT_CONNECTED", ({ device_name }) => connected(device_name)),
      addListener("EVENT_UNABLE_CONNECT", unableToConnect),
      addListener("EVENT_CONNECTION_LOST", () => bluetoothManger.updateActiveDevicesAddress("")),
    ]
    void scan()
    return () => listeners.forEach((listener) => listener.remove())
  })
  useEffect(() => (canPrintReceipts ? start() : undefined), [])

  return { paired, found, isScanning, isConnecting, scan, connect, unpair, testPrint }
}
