import { patienceMs } from "../../../utils/time-limit"
import { radio } from "."

const mockTold: string[] = []
/** Behaves like the phone's Bluetooth, as described by the native sources. */
const mockPhone = {
  around: [] as object[],
  onFound: (_device: object) => {},
  onEnd: new Set<() => void>(),
  isSearching: false,
  endSearch() {
    mockPhone.isSearching = false
    for (const tell of mockPhone.onEnd) tell()
  },
  /** Gets low-energy devices while a search for them is running. */
  onScanned: undefined as ((error: null, device: object) => void) | undefined,
  loseClassic: () => {},
  write: async (_connection: number, _bytes: Uint8Array) => {},
}
jest.mock("expo", () => ({
  requireNativeModule: () => ({
    paired: async () => [{ address: "last", name: "Last", isLowEnergy: false }],
    addListener(event: string, listener: () => void) {
      if (event === "found") mockPhone.onFound = listener
      else mockPhone.onEnd.add(listener)
      return { remove: () => mockPhone.onEnd.delete(listener) }
    },
    async startSearch() {
      mockPhone.isSearching = true
      for (const device of mockPhone.around) mockPhone.onFound(device)
      return true
    },
    async stopSearch() {
      // The end of the search is reported a little later.
      if (mockPhone.isSearching) setTimeout(mockPhone.endSearch, 20)
      return mockPhone.isSearching
    },
    async connect(address: string) {
      mockTold.push(`classic ${address}`)
      return 1
    },
    untilLost: () =>
      new Promise<void>((resolve) => {
        mockPhone.loseClassic = resolve
      }),
    write: (connection: number, bytes: Uint8Array) => mockPhone.write(connection, bytes),
    close: async () => {},
  }),
}))
jest.mock("react-native-ble-plx", () => ({
  ConnectionPriority: { High: 1 },
  BleManager: class {
    async startDeviceScan(_services: null, _options: null, listener: typeof mockPhone.onScanned) {
      mockPhone.onScanned = listener
    }
    async stopDeviceScan() {
      mockPhone.onScanned = undefined
    }
    async connectToDevice(address: string) {
      mockTold.push(`low energy ${address}`)
      return {
        onDisconnected: () => ({ remove() {} }),
        requestConnectionPriority: async (priority: number) => mockTold.push(`pace ${priority}`),
        discoverAllServicesAndCharacteristics: async () => ({ mtu: 247 }),
        services: async () => [],
        cancelConnection: async () => mockTold.push("let go"),
      }
    }
  },
}))

const begun = async () => {
  while (!mockPhone.isSearching) await new Promise((resolve) => setTimeout(resolve, 10))
}
const nobody = () => {}
beforeEach(() => {
  mockTold.length = 0
  mockPhone.around = []
})

test("a printer speaks the way that the search tells, also when the older search has found it", async () => {
  mockPhone.around = [
    { address: "ble", name: "Small", isLowEnergy: true, rssi: -50 },
    { address: "dual", name: "Large", isLowEnergy: false, rssi: -50 },
  ]
  const searched = radio.discover(nobody)
  await begun()
  // This device has nothing to write to, so its connection must be closed again.
  await expect(radio.connect("ble", nobody)).rejects.toThrow("takes nothing to print")
  await radio.connect("dual", nobody)
  await searched
  expect(mockTold).toEqual(["low energy ble", "pace 1", "let go", "classic dual"])
})

test("a printer that drops out is known to be gone, and one that is left isn't told as lost", async () => {
  const lost = jest.fn()
  const dropped = await radio.connect("last", lost)
  expect(await dropped.isOpen()).toBe(true)
  mockPhone.loseClassic()
  await Promise.resolve()
  expect(await dropped.isOpen()).toBe(false)
  expect(lost).toHaveBeenCalledTimes(1)

  const left = await radio.connect("last", lost)
  await left.close()
  mockPhone.loseClassic()
  await Promise.resolve()
  expect(await left.isOpen()).toBe(false)
  expect(lost).toHaveBeenCalledTimes(1)
})

test("a printer gets its bytes in pieces that it can hold, and fails when it takes no more", async () => {
  const connection = await radio.connect("last", nobody)
  const taken: Uint8Array[] = []
  mockPhone.write = async (_, piece) => void taken.push(piece)
  const bytes = Uint8Array.from({ length: 10_000 }, (_, place) => place % 251)
  await connection.write(bytes)
  expect(Math.max(...taken.map(({ length }) => length))).toBeLessThanOrEqual(4096)
  expect(Buffer.concat(taken).equals(bytes)).toBe(true)
  // Expo hands over the wrong bytes of an array that begins within a larger one.
  expect(taken.map(({ byteOffset }) => byteOffset)).toEqual([0, 0, 0])

  jest.useFakeTimers()
  mockPhone.write = () => new Promise(nobody)
  const failed = expect(connection.write(bytes)).rejects.toThrow("takes nothing")
  await jest.advanceTimersByTimeAsync(patienceMs)
  await failed
  jest.useRealTimers()
})

test("a second search takes the place of the first", async () => {
  const first = radio.discover(nobody)
  await begun()
  mockPhone.around = [{ address: "new", name: "New", isLowEnergy: false, rssi: -50 }]
  const found = jest.fn()
  const second = radio.discover(found)
  await first
  await begun()
  mockPhone.onScanned?.(null, { id: "small", name: "Small", rssi: -60 })
  mockPhone.endSearch()
  await second
  expect(found.mock.calls.flat()).toEqual([
    { address: "new", name: "New", rssi: -50 },
    { address: "small", name: "Small", rssi: -60 },
  ])
  expect(mockPhone.onScanned).toBeUndefined()
})
