import { reaction } from "mobx"
import { useEffect } from "react"
import { useStores } from "../../models"
import { useEffectEvent } from "../../utils/effect-event"

/**
 * For what only the back office knows: asks again each time the network is back. Unless it was much, what waited on the phone
 * has arrived by then, so the answer counts it.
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
