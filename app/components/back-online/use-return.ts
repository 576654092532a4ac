import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useRef } from "react"
import { AppState } from "react-native"
import { useEffectEvent } from "../../utils/effect-event"
import { reporting } from "../../utils/failures"

/**
 * Calls `lookAgain` when the user returns to the screen or to the application, for data that the back office
 * may have changed meanwhile.
 */
export const useReturn = (lookAgain: () => Promise<unknown>) => {
  const look = useEffectEvent(() => void reporting("looking again", lookAgain))
  const isFirst = useRef(true)
  useFocusEffect(
    useCallback(() => {
      if (!isFirst.current) look()
      isFirst.current = false
      const returning = AppState.addEventListener("change", (state) => state === "active" && look())
      return () => returning.remove()
    }, []),
  )
}
