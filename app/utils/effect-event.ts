import { useInsertionEffect, useRef, useState } from "react"

/**
 * The work of an effect, always with the latest values, whose changes don't run the effect again. React's own
 * hook of this name keeps the values of the first render in components with `observer` or `memo`.
 */
export const useEffectEvent = <Values extends unknown[], Result>(work: (...values: Values) => Result) => {
  const latest = useRef(work)
  useInsertionEffect(() => {
    latest.current = work
  })
  const [event] = useState(
    () =>
      (...values: Values) =>
        latest.current(...values),
  )
  return event
}
