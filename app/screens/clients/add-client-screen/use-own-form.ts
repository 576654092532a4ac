import { useFocusEffect } from "@react-navigation/native"
import { useCallback, useRef } from "react"
import { useStores } from "../../../models"

/** Restores the typed values after a notification's work order has opened the form for another client. */
export const useOwnForm = () => {
  const { clientStore } = useStores()
  const own = useRef(clientStore.client)
  const kept = useRef<ReturnType<typeof clientStore.keepForm>>(undefined)
  useFocusEffect(
    useCallback(() => {
      if (kept.current && own.current !== clientStore.client) {
        clientStore.reopenForm(kept.current.values, kept.current.about)
        own.current = clientStore.client
      }
      return () => {
        kept.current = clientStore.keepForm()
      }
    }, [clientStore]),
  )
}
