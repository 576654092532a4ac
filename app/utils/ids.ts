import { CryptoDigestAlgorithm, digestStringAsync, randomUUID } from "expo-crypto"

export const generateUUID = () => randomUUID()

/** The id of a write: by it the back office knows a request that it has seen before. */
export const generateSyncId = generateUUID

/** The sync id of a write that nothing but its content remembers: the same again has the same, also after a restart. */
export const syncIdOf = async (content: unknown) => {
  const hash = await digestStringAsync(CryptoDigestAlgorithm.SHA256, JSON.stringify(content))
  // In the form of a UUID, as every other sync id.
  return hash.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*$/, "$1-$2-4$3-8$4-$5")
}

/** Whether the back office made this id; those of the phone look different. */
export const isMongoId = (value: unknown) => {
  try {
    return /^[0-9a-f]{24}$/i.test(String(value))
  } catch {
    return false
  }
}
