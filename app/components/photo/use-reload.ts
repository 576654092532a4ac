import { useState } from "react"
import { useBackOnline } from "../back-online"

/**
 * For the view of a picture that comes from a server: one that failed is asked for again when the network is back. The view
 * needs the `key`, since none tries the same address twice, and calls `onError`.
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
