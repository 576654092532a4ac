import { useFocusEffect } from "@react-navigation/native"
import { useCallback } from "react"
import { AppState } from "react-native"
import { useStores } from "../../models"
import { reporting } from "../../utils"

/**
 * Fetches what others have done since, for whoever opens the screen or another `tab` of it, has the network back there or
 * returns to the application: not every phone is told. To be used by observers.
 */
export const useNews = (fetch: () => Promise<unknown>, tab = 0) => {
  const { isConnected } = useStores().networkInfoStore
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: anew in each tab
    useCallback(() => {
      if (!isConnected) return undefined
      const look = () => void reporting("fetching what others have done", fetch)
      look()
      const returning = AppState.addEventListener("change", (state) => state === "active" && look())
      return () => returning.remove()
    }, [fetch, isConnected, tab]),
  )
}
