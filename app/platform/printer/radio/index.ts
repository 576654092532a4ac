import type { Radio } from "../types"
import { classic } from "./classic"
import { lowEnergy } from "./low-energy"

/** The printers with classic Bluetooth that this run has found. All others are taken for low energy. */
const classicPrinters = new Set<string>()

const paired = async () => {
  const devices = await classic.paired()
  for (const { address, isLowEnergy } of devices) if (!isLowEnergy) classicPrinters.add(address)
  return devices.map(({ address, name }) => ({ address, name }))
}

export const radio: Radio = {
  isOn: classic.isOn,
  switchOn: classic.switchOn,
  paired,

  async discover(found) {
    const known = new Set((await paired()).map(({ address }) => address))
    const tell: typeof found = (device) => {
      if (known.has(device.address)) return
      known.add(device.address)
      found(device)
    }
    // The low-energy search doesn't end by itself: it is stopped after the classic one.
    const stopSearch = await lowEnergy.search(tell)
    try {
      await classic.discover(({ isLowEnergy, ...device }) => {
        // The classic search also finds some devices that have only low energy.
        if (!isLowEnergy) classicPrinters.add(device.address)
        tell(device)
      })
    } finally {
      await stopSearch()
    }
  },

  async connect(address, lost) {
    await lowEnergy.stopSearch()
    if (!classicPrinters.has(address)) await paired()
    return (classicPrinters.has(address) ? classic : lowEnergy).connect(address, lost)
  },

  unpair: classic.unpair,
}
