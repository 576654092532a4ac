import { useFocusEffect } from "@react-navigation/native"
import { useCallback } from "react"
import { takeBackKey } from "../../platform/back-key"
import { useEffectEvent } from "../../utils/effect-event"

/**
 * What the phone's back key and the browser's back button do in place of leading to the screen before: closing a list or a
 * menu that lies open in the screen itself, or going several screens back.
 */
export const useBackKey = (goBack: () => void, isTaken = true) => {
  const act = useEffectEvent(goBack)
  useFocusEffect(useCallback(() => (isTaken ? takeBackKey(act) : undefined), [isTaken]))
}
