import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useState } from "react"
import { AppState } from "react-native"
import { dayText } from "../../utils/dates"

/**
 * The current day ("YYYY-MM-DD"). It is updated when the user returns to the screen, such as the next
 * morning.
 */
export const useToday = () => {
  const [today, setToday] = useState(() => dayText())
  useFocusEffect(
    useCallback(() => {
      const look = () => setToday(dayText())
      look()
      const returning = AppState.addEventListener("change", look)
      return () => returning.remove()
    }, []),
  )
  return today
}
