import { useState } from "react"

/**
 * Whether every quantity of a screen is a number, and can be had. Until then its button is off: each field that says
 * something else holds it back.
 */
export const useReadable = () => {
  const [unreadable, setUnreadable] = useState(0)
  const [holdBack] = useState(() => () => {
    setUnreadable((fields) => fields + 1)
    return () => setUnreadable((fields) => fields - 1)
  })
  return { isReadable: unreadable === 0, holdBack }
}
