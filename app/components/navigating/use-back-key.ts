import { useFocusEffect } from "@react-navigation/native"
import { useCallback } from "react"
import { takeBackKey } from "../../platform/back-key"
import { useEffectEvent } from "../../utils/effect-event"

/**
 * Replaces what the phone's back key and the browser's back button do on this screen, such as to close an
 * open menu, or to go several screens back.
 */
export const useBackKey = (goBack: () => void, isTaken = true) => {
  const act = useEffectEvent(goBack)
  useFocusEffect(useCallback(() => (isTaken ? takeBackKey(act) : undefined), [isTaken]))
}
