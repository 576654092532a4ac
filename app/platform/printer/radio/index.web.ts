import { readKept } from "../../../utils/kept-json"
import { development } from "../../development"
import type { FoundDevice, Radio } from "../types"
import { showPaper } from "./virtual-paper.web"

/** What a phone might find around it. Only the first one prints. */
const around: FoundDevice[] = [
  { address: "00:1B:44:11:3A:B7", name: "Receipt printer", rssi: -47 },
  { address: "A4:C1:38:5E:02:9D", name: "", rssi: -78 },
  { address: "D0:39:72:BE:44:10", name: "Headphones", rssi: -91 },
]
const isPrinter = (address: string) => address === around[0]?.address

const surroundings = { isOn: true, isPrinterNear: true, isPrinterLeaving: false }
let loseConnection = () => {}
development.event<Partial<typeof surroundings>>(
  "printer",
  {
    "Out of reach": { isPrinterNear: false },
    Near: { isPrinterNear: true },
    "Leaves while it prints": { isPrinterLeaving: true },
    "Bluetooth off": { isOn: false },
    "Bluetooth on": { isOn: true },
  },
  (changed) => {
    Object.assign(surroundings, changed)
    if (!surroundings.isOn || !surroundings.isPrinterNear) loseConnection()
  },
)

// Pairings survive a reload, as they survive a restart on a phone.
const kept = "paired-printers"
const pairedAddresses = () => readKept<string[]>(localStorage.getItem(kept), [])
const keepPaired = (addresses: string[]) => localStorage.setItem(kept, JSON.stringify(addresses))

const aMoment = () => new Promise((resolve) => setTimeout(resolve, 300))

/** The browser's stand-in for Bluetooth. It shows a printout as the strip of paper that would come out. */
export const radio: Radio = {
  isOn: async () => surroundings.isOn,
  async switchOn() {
    surroundings.isOn = true
  },

  async paired() {
    const addresses = pairedAddresses()
    return around
      .filter(({ address }) => addresses.includes(address))
      .map(({ address, name }) => ({ address, name }))
  },

  async discover(found) {
    const addresses = pairedAddresses()
    for (const device of around) {
      await aMoment()
      if (!addresses.includes(device.address)) found(device)
    }
  },

  async connect(address, lost) {
    await aMoment()
    if (!isPrinter(address) || !surroundings.isOn || !surroundings.isPrinterNear) throw new Error("No answer")
    keepPaired([...new Set([...pairedAddresses(), address])])
    loseConnection = lost
    let received: Uint8Array[] = []
    let isOpen = true
    return {
      async write(bytes) {
        if (surroundings.isPrinterLeaving) {
          Object.assign(surroundings, { isPrinterLeaving: false, isPrinterNear: false })
          lost()
        }
        if (!surroundings.isPrinterNear) throw new Error("No answer")
        received.push(bytes)
        // A printout ends with the command to cut the paper.
        if (!isCut(bytes)) return
        showPaper(received)
        received = []
      },
      isOpen: async () => isOpen && surroundings.isPrinterNear,
      async close() {
        isOpen = false
        if (loseConnection === lost) loseConnection = () => {}
      },
    }
  },

  async unpair(address) {
    keepPaired(pairedAddresses().filter((paired) => paired !== address))
  },
}

const isCut = (bytes: Uint8Array) => bytes.at(-5) === 0x1d && bytes.at(-4) === 0x56
