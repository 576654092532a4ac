import { useEffect, useState } from "react"
import { shownAddressOf } from "../../utils/kept-files"

/**
 * The address that a plain image view can load, for views that are captured as pictures. `Photo` uses it
 * itself. Undefined until a browser has fetched the file.
 */
export const useShownAddress = (address?: string | null) => {
  const shown = shownAddressOf(address ?? "")
  const [fetched, setFetched] = useState({ address, shown: "" })
  useEffect(() => {
    if (typeof shown === "string") return
    let isWanted = true
    // If the fetch fails, the view gets the original address, and reports the failure.
    const show = (found = `${address}`) => isWanted && setFetched({ address, shown: found })
    shown.then(show, () => show())
    return () => {
      isWanted = false
    }
  }, [address, shown])
  if (typeof shown === "string") return shown || undefined
  return fetched.address === address ? fetched.shown || undefined : undefined
}
