import { useFocusEffect } from "@react-navigation/native"
import { useCallback } from "react"
import { useStores } from "../../models"
import { reporting } from "../../utils"

/** Fetches what others have done since, for whoever opens the screen: not every phone is told. */
export const useNews = (fetch: () => Promise<unknown>) => {
  const { networkInfoStore } = useStores()
  useFocusEffect(
    useCallback(() => {
      if (networkInfoStore.isConnected) void reporting("fetching what others have done", fetch)
    }, [fetch, networkInfoStore]),
  )
}
