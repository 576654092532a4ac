import { useFocusEffect } from "@react-navigation/native"
import { reaction } from "mobx"
import { useCallback, useEffect, useRef } from "react"
import { useStores } from "../../models"
import { useNavigation } from "../navigating"

/**
 * For a screen about the selected client: it stays about him. Something that opened over it, such as a work order from a
 * notification, may have selected another one. To be called before all that the screen does when it shows. Where another
 * client can be chosen on the screen itself, `canChange` has it go on with him.
 */
export const useScreenClient = (canChange = false) => {
  const { mapStore } = useStores()
  const navigation = useNavigation()
  const client = useRef(mapStore.selectedClient)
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
