import * as SecureStore from "expo-secure-store"
import type { Storage } from "../storage/types"

// Positions are also recorded and sent while the phone is locked, which needs these secrets. They stay on
// this phone: no backup carries them to another one.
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
/** A second place, encrypted with another key: for secrets that must survive the loss of the first. */
export const spareSecrets = storageIn("spare")
