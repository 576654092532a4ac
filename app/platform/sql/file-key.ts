import { getRandomBytes } from "expo-crypto"
import { reportError } from "../crash-reporter"
import { secrets, spareSecrets } from "../secrets"
import { KeyNotFoundError } from "./types"

/** After an error in its key store, a phone may report for a moment that an existing key is missing. */
const pauseMs = 400

const writeTwice = (secret: string, key: string) =>
  Promise.all([secrets, spareSecrets].map((place) => place.write(secret, key)))

/** Makes the key of a file that doesn't exist yet. */
export const newKey = async (secret: string) => {
  const key = Array.from(getRandomBytes(32), (byte) => byte.toString(16).padStart(2, "0")).join("")
  await writeTwice(secret, key)
  return key
}

/**
 * The key of an existing file. Without it, the file could never be read again: it is stored in two places,
 * and each is read more than once.
 */
export const storedKey = async (secret: string) => {
  const usual = await secrets.read(secret).catch(() => null)
  if (usual) {
    // Not awaited, since the file opens with the usual copy. Older files have no spare one yet.
    spareSecrets
      .read(secret)
      .then((spare) => (spare === usual ? undefined : spareSecrets.write(secret, usual)))
      .catch((error) => reportError("keeping the key of the database twice", error))
    return usual
  }
  let reason: unknown
  for (const place of [spareSecrets, secrets, spareSecrets]) {
    await new Promise((resolve) => setTimeout(resolve, pauseMs))
    const key = await place.read(secret).catch((error) => {
      reason = error
      return null
    })
    if (!key) continue
    await writeTwice(secret, key).catch((error) => reportError("keeping the key of the database", error))
    return key
  }
  throw new KeyNotFoundError("Protected storage doesn't give the key of the database", { cause: reason })
}
