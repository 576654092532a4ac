import { useCallback } from "react"
import { useNavigation } from "../../components/navigating"
import { reporting } from "../../utils"

/** Opens the details of a record once it is read. Without it, one stays where one is. */
export const useOpening = () => {
  const navigation = useNavigation()
  return useCallback(
    async (route: string, read: () => Promise<unknown>, params?: object) => {
      const isRead = await reporting(`reading for ${route}`, async () => {
        await read()
        return true
      })
      // Somebody who has gone elsewhere meanwhile isn't called back.
      if (isRead && navigation.isFocused()) navigation.navigate(route, params)
    },
    [navigation],
  )
}
