import { withinTime } from "../../utils/time-limit"
import type { Connection, Device, FoundDevice } from "./types"

/** What the radio tells. Devices travel as JSON text. */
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

/** Loaded when somebody wants to print, which few starts of the application come to. */
const radio = async () => (await import("./radio")).radio

/** There is one connection at a time: many of these printers serve only one phone, and a phone few of them. */
let current: Opened | undefined
type Opened = { address: string; connection: Promise<Connection> }
/** How many connections were begun in this run. */
let connections = 0

const open = async (address: string, before: typeof current, lost: () => void) => {
  connections++
  await before?.connection.then((connection) => connection.close()).catch(() => {})
  return (await radio()).connect(address, lost)
}

/** The open way to a printer; it is opened where there is none. */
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
 * Before the application starts itself anew: the connection would stay open without it, and the printer would let nobody
 * in until it is switched off. The restart waits for a second at most.
 */
export const leavePrinter = () =>
  withinTime(1000, "The printer isn't let go in time", closeConnection).catch(() => {})

let searches = 0

/** Finds, pairs and connects printers. What happens comes as events. */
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

  /** Asks the person to switch it on; fails when it stays off. */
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
        // A connection ends the search. That to the last printer opens by itself, and then the search begins anew.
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
