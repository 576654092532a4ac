import { useEffect, useState } from "react"
import { shownAddressOf } from "../../utils/kept-files"

/**
 * The address that a plain image view can load, for views that become pictures themselves. `Photo` asks for it. Nothing
 * until a browser has fetched the file.
 */
export const useShownAddress = (address?: string | null) => {
  const shown = shownAddressOf(address ?? "")
  const [fetched, setFetched] = useState({ address, shown: "" })
  useEffect(() => {
    if (typeof shown === "string") return
    let isWanted = true
    // What can't be fetched fails in the view as every other address would.
    const show = (found = `${address}`) => isWanted && setFetched({ address, shown: found })
    shown.then(show, () => show())
    return () => {
      isWanted = false
    }
  }, [address, shown])
  if (typeof shown === "string") return shown || undefined
  return fetched.address === address ? fetched.shown || undefined : undefined
}
