import { randomUUID } from "expo-crypto"

export const generateUUID = () => randomUUID()

/** The id of a write: by it the back office knows a request that it has seen before. */
export const generateSyncId = generateUUID

/** Whether the back office made this id; those of the phone look different. */
export const isMongoId = (value: unknown) => {
  try {
    return /^[0-9a-f]{24}$/i.test(String(value))
  } catch {
    return false
  }
}
