import { CryptoDigestAlgorithm, digestStringAsync, randomUUID } from "expo-crypto"

export const generateUUID = () => randomUUID()

/** The id of a write, by which the back office recognises a repeated request. */
export const generateSyncId = generateUUID

/** A sync id made from the content of a write: the same content gets the same id, also after a restart. */
export const syncIdOf = async (content: unknown) => {
  const hash = await digestStringAsync(CryptoDigestAlgorithm.SHA256, JSON.stringify(content))
  // In the form of a UUID, as every other sync id.
  return hash.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*$/, "$1-$2-4$3-8$4-$5")
}

/** Whether the back office made this id. Those made on the phone are UUIDs. */
export const isMongoId = (value: unknown) => {
  try {
    return /^[0-9a-f]{24}$/i.test(String(value))
  } catch {
    return false
  }
}
