import { AppState } from "react-native"
import { radio } from "."

const mockTold: string[] = []
/** Does what the phone's radio does, as its native source tells: also what it doesn't tell. */
const mockPhone = {
  connected: new Set<string>(),
  around: [] as object[],
  onFound: (_event: object) => {},
  endSearch: undefined as (() => void) | undefined,
  /** Hears of devices that speak low energy, while they are looked for. */
  onScanned: undefined as ((error: null, device: object) => void) | undefined,
  /** The application is left: nobody hears of the search or of lost printers any more. */
  leave() {
    mockPhone.endSearch = undefined
  },
}
jest.mock("react-native-bluetooth-classic", () => ({
  __esModule: true,
  default: {
    getBondedDevices: async () => [{ address: "last", name: "Last", type: "CLASSIC" }],
    onDeviceDiscovered(listener: typeof mockPhone.onFound) {
      mockPhone.onFound = listener
      return { remove() {} }
    },
    startDiscovery() {
      if (mockPhone.endSearch) return Promise.reject(new Error("Already in discovery mode"))
      return new Promise<void>((resolve) => {
        mockPhone.endSearch = () => {
          mockPhone.endSearch = undefined
          resolve()
        }
        for (const device of mockPhone.around) mockPhone.onFound({ device })
      })
    },
    async cancelDiscovery() {
      // The end is told a little later.
      const { endSearch } = mockPhone
      setTimeout(() => endSearch === mockPhone.endSearch && endSearch?.(), 20)
    },
    async connectToDevice(address: string) {
      mockTold.push(`classic ${address}`)
      mockPhone.connected.add(address)
    },
    isDeviceConnected: async (address: string) => mockPhone.connected.has(address),
    disconnectFromDevice: async (address: string) => mockPhone.connected.delete(address),
    onDeviceDisconnected: () => ({ remove() {} }),
  },
}))
jest.mock("react-native-ble-plx", () => ({
  BleManager: class {
    async startDeviceScan(_services: null, _options: null, listener: typeof mockPhone.onScanned) {
      mockPhone.onScanned = listener
    }
    async stopDeviceScan() {
      mockPhone.onScanned = undefined
    }
    async connectToDevice(address: string) {
      mockTold.push(`low energy ${address}`)
      throw new Error("Out of reach")
    }
  },
}))

const begun = async () => {
  while (!mockPhone.endSearch) await new Promise((resolve) => setTimeout(resolve, 10))
}
const nobody = () => {}
beforeEach(() => {
  mockTold.length = 0
  mockPhone.around = []
})

test("a printer speaks the way that the search tells, also when the older search has found it", async () => {
  mockPhone.around = [
    { address: "ble", name: "Small", type: "LOW_ENERGY", extra: { rssi: -50 } },
    { address: "dual", name: "Large", type: "DUAL", extra: { rssi: -50 } },
  ]
  const searched = radio.discover(nobody)
  await begun()
  await expect(radio.connect("ble", nobody)).rejects.toThrow("Out of reach")
  await radio.connect("dual", nobody)
  await searched
  expect(mockTold).toEqual(["low energy ble", "classic dual"])
})

test("a printer that drops out while nobody listens is known to be gone", async () => {
  const connection = await radio.connect("last", nobody)
  expect(await connection.isOpen()).toBe(true)
  mockPhone.connected.clear()
  expect(await connection.isOpen()).toBe(false)
})

test("a search ends when the application is left, and a second one takes the place of the first", async () => {
  const listen = jest.spyOn(AppState, "addEventListener")
  const left = radio.discover(nobody)
  await begun()
  mockPhone.leave()
  listen.mock.lastCall?.[1]("background")
  await left

  const first = radio.discover(nobody)
  await begun()
  mockPhone.around = [{ address: "new", name: "New", type: "CLASSIC", extra: { rssi: -50 } }]
  const found = jest.fn()
  const second = radio.discover(found)
  await first
  await begun()
  mockPhone.onScanned?.(null, { id: "small", name: "Small", rssi: -60 })
  mockPhone.endSearch?.()
  await second
  expect(found.mock.calls.flat()).toEqual([
    { address: "new", name: "New", rssi: -50 },
    { address: "small", name: "Small", rssi: -60 },
  ])
  expect(mockPhone.onScanned).toBeUndefined()
})
