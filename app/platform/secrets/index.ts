import * as SecureStore from "expo-secure-store"
import type { Storage } from "../storage/types"

/** Passwords and keys, in the phone's protected storage. */
export const secrets: Storage = {
  read: (key) => SecureStore.getItemAsync(key),
  write: (key, value) => SecureStore.setItemAsync(key, value),
  remove: (key) => SecureStore.deleteItemAsync(key),
}
