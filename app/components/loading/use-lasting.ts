import { useEffect, useState } from "react"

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
