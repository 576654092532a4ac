import { useFocusEffect, useRoute } from "@react-navigation/native"
import { reaction } from "mobx"
import { useCallback, useEffect, useRef } from "react"
import { useStores } from "../../models"
import { useNavigation } from "../navigating"

/** Of the open screens about what was selected, by the keys of their routes: whether something else is selected now. */
const areOthers = new Map<string, () => boolean>()
export const isAboutAnother = (routeKey = "") => areOthers.get(routeKey)?.() ?? false

/** For a screen about a selected client or record: where another one is selected by now, nobody is led back to it. */
export const useSelection = (isOther: () => boolean) => {
  const { key } = useRoute()
  useEffect(() => {
    areOthers.set(key, isOther)
    return () => void areOthers.delete(key)
  }, [key, isOther])
}

/**
 * For a screen about the selected client: it stays about him. Something that opened over it, such as a work order from a
 * notification, may have selected another one. To be called before all that the screen does when it shows. Where another
 * client can be chosen on the screen itself, `canChange` has it go on with him. `isElse` answers whether something else that the
 * screen is about has changed, such as the work order: then, too, nobody is led back to it.
 */
export const useScreenClient = (canChange = false, isElse?: () => boolean) => {
  const { mapStore } = useStores()
  const navigation = useNavigation()
  const client = useRef(mapStore.selectedClient)
  useSelection(
    useCallback(() => {
      const { selectedClient } = mapStore
      return Boolean(
        isElse?.() ||
          (selectedClient && client.current && selectedClient.client_id !== client.current.client_id),
      )
    }, [mapStore, isElse]),
  )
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
