import { withinTime } from "../../utils/time-limit"
import type { Connection, Device, FoundDevice } from "./types"

/** What the phone's Bluetooth reports. Devices travel as JSON text. */
type Events = {
  /** Once for each search. */
  EVENT_DEVICE_ALREADY_PAIRED: { devices: string }
  EVENT_DEVICE_FOUND: { device: string }
  EVENT_DEVICE_DISCOVER_DONE: undefined
  /** `device_name` holds the address of the printer. */
  EVENT_CONNECTED: { device_name: string }
  EVENT_UNABLE_CONNECT: undefined
  EVENT_CONNECTION_LOST: undefined
}
type EventName = keyof Events
type Listener<Name extends EventName> = (payload: Events[Name]) => void

const listeners = new Map<EventName, Set<(payload: never) => void>>()

const emit = <Name extends EventName>(name: Name, payload: Events[Name]) => {
  for (const listener of listeners.get(name) ?? []) listener(payload as never) // They were added under this name.
}

/** Loaded on first use, since in most runs nothing is printed. */
const radio = async () => (await import("./radio")).radio

/** One connection at a time: many printers accept only one phone, and a phone only a few printers. */
let current: Opened | undefined
type Opened = { address: string; connection: Promise<Connection> }
/** How many connections were begun in this run. */
let connections = 0

const open = async (address: string, before: typeof current, lost: () => void) => {
  connections++
  await before?.connection.then((connection) => connection.close()).catch(() => {})
  return (await radio()).connect(address, lost)
}

/** The open connection to a printer; it is opened if there is none. */
export const connectionTo = async (address: string): Promise<Connection> => {
  const known = current
  if (known?.address === address) {
    const connection = await known.connection
    if (await connection.isOpen().catch(() => false)) return connection
    if (current !== known) return connectionTo(address)
  }
  const lost = () => {
    if (current !== opened) return
    current = undefined
    emit("EVENT_CONNECTION_LOST", undefined)
  }
  const opened: Opened = { address, connection: open(address, current, lost) }
  current = opened
  opened.connection.catch(() => {
    if (current === opened) current = undefined
  })
  return opened.connection
}

const closeConnection = async () => {
  const closed = current
  current = undefined
  await closed?.connection.then((connection) => connection.close()).catch(() => {})
}

/**
 * Closes the connection before the application restarts. Otherwise it would stay open, and the printer would
 * accept no other until it is switched off. Takes a second at most.
 */
export const leavePrinter = () =>
  withinTime(1000, "The printer isn't let go in time", closeConnection).catch(() => {})

let searches = 0

/** Finds, pairs and connects printers. Results are reported as events. */
export const BluetoothManager = {
  EVENT_DEVICE_ALREADY_PAIRED: "EVENT_DEVICE_ALREADY_PAIRED",
  EVENT_DEVICE_FOUND: "EVENT_DEVICE_FOUND",
  EVENT_DEVICE_DISCOVER_DONE: "EVENT_DEVICE_DISCOVER_DONE",
  EVENT_CONNECTED: "EVENT_CONNECTED",
  EVENT_UNABLE_CONNECT: "EVENT_UNABLE_CONNECT",
  EVENT_CONNECTION_LOST: "EVENT_CONNECTION_LOST",

  addListener<Name extends EventName>(name: Name, listener: Listener<Name>) {
    const own = listeners.get(name) ?? new Set()
    listeners.set(name, own.add(listener))
    return { remove: () => void own.delete(listener) }
  },

  isBluetoothEnabled: async () => (await radio()).isOn(),

  /** Asks the representative to switch Bluetooth on; fails when it stays off. */
  async bluetoothEnabled() {
    await (await radio()).switchOn()
  },

  /** Returns at once. */
  searchForDevices() {
    const search = ++searches
    const isLatest = () => search === searches
    const run = async () => {
      const { paired, discover } = await radio()
      const devices: Device[] = await paired()
      if (isLatest()) emit("EVENT_DEVICE_ALREADY_PAIRED", { devices: JSON.stringify(devices) })
      let isNobodyFound = true
      let before: number
      do {
        await current?.connection.catch(() => {})
        before = connections
        await discover((device: FoundDevice) => {
          isNobodyFound = false
          if (isLatest()) emit("EVENT_DEVICE_FOUND", { device: JSON.stringify(device) })
        })
        // A new connection ends the search. The one to the last printer opens by itself, and then the search
        // has to start again.
      } while (isLatest() && isNobodyFound && connections !== before)
    }
    void run()
      .catch(() => {})
      .finally(() => isLatest() && emit("EVENT_DEVICE_DISCOVER_DONE", undefined))
  },

  /** Whether the printer is connected now. */
  async connect(address: string) {
    try {
      await connectionTo(address)
      emit("EVENT_CONNECTED", { device_name: address })
      return true
    } catch {
      emit("EVENT_UNABLE_CONNECT", undefined)
      return false
    }
  },

  async unPair(address: string) {
    if (current?.address === address) await closeConnection()
    await (await radio()).unpair(address)
  },
} as const
