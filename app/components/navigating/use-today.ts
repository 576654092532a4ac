import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useState } from "react"
import { AppState } from "react-native"
import { dayText } from "../../utils/dates"

/** The day ("YYYY-MM-DD") on which the screen is looked at: another one for who comes back to it the next morning. */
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
