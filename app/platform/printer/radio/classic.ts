import { NativeModule, requireNativeModule } from "expo"
import { patienceMs, withinTime } from "../../../utils/time-limit"
import { askOtherApp } from "../../other-apps"
import type { Connection, Device, FoundDevice } from "../types"

type Kind = { isLowEnergy: boolean }

declare class ClassicBluetooth extends NativeModule<{
  found(device: FoundDevice & Kind): void
  searchEnded(): void
}> {
  isOn(): Promise<boolean>
  paired(): Promise<(Device & Kind)[]>
  startSearch(): Promise<boolean>
  /** Whether a search was running. `searchEnded` follows a little later. */
  stopSearch(): Promise<boolean>
  /** Answers the number of the connection. */
  connect(address: string): Promise<number>
  write(connection: number, bytes: Uint8Array): Promise<void>
  /** Settles when the printer has gone, and when the connection is closed. */
  untilLost(connection: number): Promise<void>
  /** Also ends a write that hangs. */
  close(connection: number): Promise<void>
  unpair(address: string): Promise<void>
}

/** Our own module for Android, in `modules/classic-bluetooth`. iPhones don't print, so they never load it. */
const bluetooth = requireNativeModule<ClassicBluetooth>("ClassicBluetooth")

/** Larger pieces overrun the memory of small printers. */
const pieceBytes = 4096

let search: Promise<void> | undefined

export const classic = {
  isOn: () => bluetooth.isOn(),

  async switchOn() {
    const { ResultCode, startActivityAsync } = await import("expo-intent-launcher")
    const { resultCode } = await askOtherApp(() =>
      startActivityAsync("android.bluetooth.adapter.action.REQUEST_ENABLE"),
    )
    if (resultCode !== ResultCode.Success) throw new Error("Bluetooth stays off")
  },

  paired: () => bluetooth.paired(),

  async discover(found: (device: FoundDevice & Kind) => void) {
    await classic.stopSearch()
    const listener = bluetooth.addListener("found", found)
    search = new Promise((resolve) => {
      const end = bluetooth.addListener("searchEnded", () => {
        end.remove()
        resolve()
      })
    })
    try {
      if (!(await bluetooth.startSearch())) throw new Error("The phone can't search now")
      await search
    } finally {
      listener.remove()
    }
  },

  async stopSearch() {
    // Wait for the end of this search: the next one would take it for its own.
    if (await bluetooth.stopSearch())
      await withinTime(1000, "No end is told", async () => search).catch(() => {})
  },

  async connect(address: string, lost: () => void): Promise<Connection> {
    // A running search slows down the connection.
    await classic.stopSearch()
    const connection = await bluetooth.connect(address)
    let isOpen = true
    const end = () => {
      if (isOpen) lost()
      isOpen = false
    }
    bluetooth.untilLost(connection).then(end, end)
    return {
      async write(bytes) {
        for (let start = 0; start < bytes.length; start += pieceBytes) {
          // A copy: from a part of a larger array, Expo would pass on the wrong bytes.
          const piece = bytes.slice(start, start + pieceBytes)
          // A printer without paper accepts no bytes, and reports no error.
          await withinTime(patienceMs, "The printer takes nothing", () => bluetooth.write(connection, piece))
        }
      },
      isOpen: async () => isOpen,
      close() {
        isOpen = false
        return bluetooth.close(connection)
      },
    }
  },

  unpair: (address: string) => bluetooth.unpair(address),
}
