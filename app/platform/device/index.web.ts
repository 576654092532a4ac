import { randomUUID } from "expo-crypto"
import { storage } from "../storage"
import { facts } from "./facts"
import type { Device } from "./types"

export const device: Device = {
  ...facts,
  // A browser has no id of its own, so the first run makes one.
  uniqueId: async () => {
    const known = await storage.read("deviceUniqueId")
    if (known) return known
    const made = randomUUID()
    await storage.write("deviceUniqueId", made)
    return made
  },
}
