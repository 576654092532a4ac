import { useEffect, useState } from "react"
import { patienceMs } from "../../utils/time-limit"

/** True once `isGoingOn` has lasted for `momentMs`, so that a cover doesn't just flash up. */
export const useLasting = (isGoingOn: boolean, momentMs = 250) => {
  const [hasLasted, setHasLasted] = useState(false)
  useEffect(() => {
    if (!isGoingOn) return
    const moment = setTimeout(() => setHasLasted(true), momentMs)
    return () => {
      clearTimeout(moment)
      setHasLasted(false)
    }
  }, [isGoingOn, momentMs])
  return isGoingOn && hasLasted
}

/** True once loading takes so long that the screen should show what the phone already has. */
export const useStuck = (isLoading: boolean) => useLasting(isLoading, patienceMs)
