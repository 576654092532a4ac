import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useState } from "react"
import { useStores } from "../../models"

/**
 * For a screen about the selected client: it stays about him. Something that opened over it, such as a work order from a
 * notification, may have selected another one. To be called before all that the screen does when it shows.
 */
export const useScreenClient = () => {
  const { mapStore } = useStores()
  const [client] = useState(mapStore.selectedClient)
  useFocusEffect(
    useCallback(() => {
      if (client) mapStore.returnToClient(client)
    }, [client, mapStore]),
  )
}
