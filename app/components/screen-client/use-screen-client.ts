import { useFocusEffect, useRoute } from "@react-navigation/native"
import { reaction } from "mobx"
import { useCallback, useEffect, useRef } from "react"
import { useStores } from "../../models"
import { useNavigation } from "../navigating"

/**
 * For each open screen about a selected client or record, by the key of its route: whether another one is
 * selected now.
 */
const areOthers = new Map<string, () => boolean>()
export const isAboutAnother = (routeKey = "") => areOthers.get(routeKey)?.() ?? false

/**
 * For a screen about a selected client or record. While another one is selected, `navigate` opens a new
 * screen instead of going back to this one.
 */
export const useSelection = (isOther: () => boolean) => {
  const { key } = useRoute()
  useEffect(() => {
    areOthers.set(key, isOther)
    return () => void areOthers.delete(key)
  }, [key, isOther])
}

/**
 * Selects the screen's client again when the screen shows, because another screen above it may have selected
 * a different one. Call it before the screen's other effects. `canChange`: the client can be changed on the
 * screen itself. `isElse`: whether something else that the screen is about was changed.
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
