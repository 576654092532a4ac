import { useFocusEffect } from "@react-navigation/native"
import { useCallback } from "react"
import { useToday } from "../../components/navigating"
import { useStores } from "../../models"
import { reporting } from "../../utils"

/**
 * Fetches what others have done since, for whoever opens the screen or another `tab` of it, has the network back there or
 * returns to it the next morning: not every phone is told. To be used by observers.
 */
export const useNews = (fetch: () => Promise<unknown>, tab = 0) => {
  const { isConnected } = useStores().networkInfoStore
  const today = useToday()
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: anew each day and in each tab
    useCallback(() => {
      if (isConnected) void reporting("fetching what others have done", fetch)
    }, [fetch, isConnected, today, tab]),
  )
}
