import { useEffect, useState } from "react"
import { patienceMs } from "../../utils/time-limit"

/** True once something has lasted a moment: a cover that only flashes up disturbs more than it tells. */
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

/** True once a network stands still, as it can for minutes: nobody is kept from what the phone knows already. */
export const useStuck = (isLoading: boolean) => useLasting(isLoading, patienceMs)
