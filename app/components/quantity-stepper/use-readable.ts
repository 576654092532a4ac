import { useState } from "react"

/**
 * Whether every quantity on a screen is a number, and possible: only then its button is enabled. Each
 * `QuantityStepper` gets `holdBack`, and calls it while its own quantity isn't.
 */
export const useReadable = () => {
  const [unreadable, setUnreadable] = useState(0)
  const [holdBack] = useState(() => () => {
    setUnreadable((fields) => fields + 1)
    return () => setUnreadable((fields) => fields - 1)
  })
  return { isReadable: unreadable === 0, holdBack }
}
