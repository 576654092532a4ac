import * as SecureStore from "expo-secure-store"
import type { Storage } from "../storage/types"

// Positions are recorded and sent with the phone locked in a pocket, and that takes keys. They are of no use elsewhere:
// no backup carries them to another phone.
const keychainAccessible = SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY

const storageIn = (keychainService?: string): Storage => {
  const options = { keychainAccessible, keychainService }
  return {
    read: (key) => SecureStore.getItemAsync(key, options),
    write: (key, value) => SecureStore.setItemAsync(key, value, options),
    remove: (key) => SecureStore.deleteItemAsync(key, options),
  }
}

/** Passwords and keys, in the phone's protected storage. */
export const secrets = storageIn()
/** A second place, which the phone locks with another key: for what must outlive the loss of the first. */
export const spareSecrets = storageIn("spare")
