import { useCallback } from "react"
import { useNavigation } from "../../components/navigating"
import { reporting } from "../../utils"

/**
 * Opens the details of a record once it is read. Without it, one stays where one is. What was read for somebody who has
 * gone elsewhere meanwhile mustn't count as open: `read` is told how to ask.
 */
export const useOpening = () => {
  const navigation = useNavigation()
  return useCallback(
    async (route: string, read: (isAwaited: () => boolean) => Promise<unknown>, params?: object) => {
      const isRead = await reporting(`reading for ${route}`, async () => {
        await read(() => navigation.isFocused())
        return true
      })
      // Somebody who has gone elsewhere meanwhile isn't called back.
      if (isRead && navigation.isFocused()) navigation.navigate(route, params)
    },
    [navigation],
  )
}
