import AsyncStorage from "@react-native-async-storage/async-storage"
import type { Storage } from "./types"

/** Short texts that outlive the application. Not protected: secrets belong into `secrets`. */
export const storage: Storage = {
  read: (key) => AsyncStorage.getItem(key),
  write: (key, value) => AsyncStorage.setItem(key, value),
  remove: (key) => AsyncStorage.removeItem(key),
}
