import { useFocusEffect } from "@react-navigation/native"
import { useCallback } from "react"
import { AppState } from "react-native"
import { useStores } from "../../models"
import { reporting } from "../../utils"

/**
 * Fetches other users' changes when the screen or another `tab` opens, the network returns, or the
 * application becomes active, since not every phone is notified. The calling component has to be an observer.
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
