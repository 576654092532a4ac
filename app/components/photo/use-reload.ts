import { useState } from "react"
import { useBackOnline } from "../back-online"

/**
 * Loads a picture again that failed, once the phone is back online. The image view needs the `key`, because
 * the same view doesn't try an address twice, and has to call `onError`.
 */
export const useReload = (address?: string | null) => {
  const [key, setKey] = useState(0)
  const [failed, setFailed] = useState<string>()
  const reload = () => {
    setFailed(undefined)
    setKey(key + 1)
  }
  useBackOnline(reload, failed !== undefined && failed === address)
  return { key, onError: () => setFailed(address ?? undefined) }
}
