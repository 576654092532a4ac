import { useInsertionEffect, useRef, useState } from "react"

/**
 * What an effect does, with the values of now: changes of those don't start the effect again. React's own hook of this name
 * keeps the values of the first drawing in each component that is an `observer` or in `memo`.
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
