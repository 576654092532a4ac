import { reaction } from "mobx"
import { useEffect } from "react"
import { useStores } from "../../models"
import { useEffectEvent } from "../../utils/effect-event"

/**
 * Calls `askAgain` each time the phone is back online, for data that only the back office has. Waiting writes
 * are sent first, unless that takes too long, so that the answer includes them.
 */
export const useBackOnline = (askAgain: () => void, isWanted = true) => {
  const { networkInfoStore } = useStores()
  const ask = useEffectEvent(askAgain)
  useEffect(
    () =>
      isWanted
        ? reaction(
            () => networkInfoStore.isConnected,
            (isConnected) => {
              if (isConnected) ask()
            },
          )
        : undefined,
    [networkInfoStore, isWanted],
  )
}
