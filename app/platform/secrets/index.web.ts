import type { Storage } from "../storage/types"

// A browser has no protected storage, so a secret lives no longer than its tab.
export const secrets: Storage = {
  read: async (key) => sessionStorage.getItem(key),
  write: async (key, value) => sessionStorage.setItem(key, value),
  remove: async (key) => sessionStorage.removeItem(key),
}
export const spareSecrets = secrets
