import { useFocusEffect, useRoute } from "@react-navigation/native"
import { reaction } from "mobx"
import { useCallback, useEffect, useRef } from "react"
import { useStores } from "../../models"
import { useNavigation } from "../navigating"

/** Of the open screens about a client, by the keys of their routes: whether somebody else is selected now. */
const areOthers = new Map<string, () => boolean>()
export const isOfAnotherClient = (routeKey = "") => areOthers.get(routeKey)?.() ?? false

/**
 * For a screen about the selected client: it stays about him. Something that opened over it, such as a work order from a
 * notification, may have selected another one. To be called before all that the screen does when it shows. Where another
 * client can be chosen on the screen itself, `canChange` has it go on with him.
 */
export const useScreenClient = (canChange = false) => {
  const { mapStore } = useStores()
  const navigation = useNavigation()
  const { key } = useRoute()
  const client = useRef(mapStore.selectedClient)
  useEffect(() => {
    areOthers.set(key, () => {
      const { selectedClient } = mapStore
      return Boolean(
        selectedClient && client.current && selectedClient.client_id !== client.current.client_id,
      )
    })
    return () => void areOthers.delete(key)
  }, [key, mapStore])
  useEffect(() => {
    if (!canChange) return
    return reaction(
      () => mapStore.selectedClient,
      (chosen) => {
        if (chosen && navigation.isFocused()) client.current = chosen
      },
    )
  }, [canChange, mapStore, navigation])
  useFocusEffect(
    useCallback(() => {
      if (client.current) mapStore.returnToClient(client.current)
    }, [mapStore]),
  )
}
