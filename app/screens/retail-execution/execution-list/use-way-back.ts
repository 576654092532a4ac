import { useFocusEffect } from "@react-navigation/native"
import { useCallback } from "react"
import { BackHandler } from "react-native"
import { useNavigation } from "../../../components/navigating"

/**
 * The way out of a screen that a job of the visit may have opened through others: so many screens back, to where the
 * person chose it. The phone's own key leads there, too.
 */
export const useWayBack = (screens: number) => {
  const navigation = useNavigation()
  useFocusEffect(
    useCallback(() => {
      const key = BackHandler.addEventListener("hardwareBackPress", () => {
        navigation.pop(screens)
        return true
      })
      return () => key.remove()
    }, [navigation, screens]),
  )
  return () => navigation.pop(screens)
}
